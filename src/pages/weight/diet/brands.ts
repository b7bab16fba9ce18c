import type { BrandValue } from './cache'
import type { DietBrandOption } from './diets'

const isListed = (brands: readonly DietBrandOption[], value: BrandValue | null | undefined) => brands.some(({ id }) => id === value)

/** A name that the user typed, and that no brand of the library has as its id. The name "102" is not the id 102. */
export const isCustom = (brands: readonly DietBrandOption[], value: BrandValue | null | undefined): value is string =>
  typeof value === 'string' && value.trim() !== '' && !isListed(brands, value.trim())

/** The brand that stands once the list is there: the remembered one if it still holds, else what is chosen already. */
export const settleBrand = (brands: readonly DietBrandOption[], ...wanted: (BrandValue | null | undefined)[]): BrandValue | null =>
  wanted.find(value => isListed(brands, value) || isCustom(brands, value)) ?? null
