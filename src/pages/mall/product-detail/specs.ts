import type { Product, ProductSpec } from '../product'

/** The chosen spec of each group, in the order in which the groups were first chosen. */
export type Chosen = ReadonlyMap<string, ProductSpec>

interface SpecGroup {
  name: string
  specs: ProductSpec[]
}

export function groupSpecs(specs: ProductSpec[] = []): SpecGroup[] {
  const groups = new Map<string, ProductSpec[]>()
  for (const spec of specs) groups.set(spec.spec_name, [...(groups.get(spec.spec_name) ?? []), spec])
  return [...groups].map(([name, options]) => ({ name, specs: options }))
}

/** Where there is only one to choose, and it is in stock, it is chosen. */
export const initialSpecs = (groups: SpecGroup[]): Chosen =>
  new Map(groups.flatMap(({ name, specs }) => (specs.length === 1 && specs[0]!.stock > 0 ? [[name, specs[0]!] as const] : [])))

export const stockFor = (product: Pick<Product, 'stock'>, specs: Pick<ProductSpec, 'stock'>[]) =>
  Math.min(...(specs.length ? specs : [product]).map(({ stock }) => Number(stock) || 0))

/** A whole number of pieces that can be bought: at least 1, at most what is in stock. */
export const validQuantity = (typed: unknown, stock: number) => Math.max(1, Math.min(Math.trunc(Number(typed)) || 1, stock))

export function detailImages({ main_image, images }: Product): string[] {
  return (images ?? []).filter(image => image && image !== main_image)
}

export const productImages = (product: Product): string[] =>
  product.main_image ? [product.main_image, ...(product.images ?? []).filter(Boolean)] : ['/static/images/placeholder.png']
