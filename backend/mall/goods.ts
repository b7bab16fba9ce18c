import type { SpecFields } from '../../src/pages/mall/product'
import { idOf, notFound, refuse, type Input } from '../http'
import { shelf, type StoredProduct } from './shelf'

export const productOf = (id: unknown): StoredProduct => shelf.find(one => one.id === idOf(id)) ?? notFound('商品不存在或已下架')

/** A product with one spec of each of its groups, as it can be bought. */
export interface Choice {
  product: StoredProduct
  specs: StoredProduct['specs']
}

export function choiceOf(input: Input): Choice {
  const product = productOf(input.product_id)
  const ids = (Array.isArray(input.spec_ids) ? input.spec_ids : [input.spec_id ?? []].flat()).map(idOf)
  const specs = ids.map(id => product.specs.find(spec => spec.id === id) ?? refuse(400, 'SPEC_NOT_FOUND', '该规格已下架，请重新选择'))
  const groups = new Set(product.specs.map(({ spec_name }) => spec_name))
  const isWhole = specs.length === groups.size && new Set(specs.map(({ spec_name }) => spec_name)).size === groups.size
  if (!isWhole) refuse(400, 'SPEC_REQUIRED', '请选择完整的商品规格')
  return { product, specs }
}

/** In fen; the last spec that has a price sets it. */
export const priceOf = ({ product, specs }: Choice) =>
  Math.round(Number(specs.findLast(({ price }) => price)?.price ?? product.price) * 100)

export const stockOf = ({ product, specs }: Choice) => Math.min(...(specs.length ? specs : [product]).map(({ stock }) => stock))

/** Takes pieces off the shelf, or puts them back with a negative number. */
export function takeFromStock({ product, specs }: Choice, quantity: number) {
  for (const place of [product, ...specs]) place.stock -= quantity
}

export const specFieldsOf = ({ specs }: Choice): SpecFields => {
  const ids = specs.map(({ id }) => id)
  if (!ids.length) return {}
  return ids.length === 1 ? { spec_id: ids[0] } : { spec_ids: ids }
}

export function quantityOf(value: unknown): number {
  const quantity = Number(value)
  return Number.isInteger(quantity) && quantity > 0 && quantity < 1000 ? quantity : refuse(400, 'INVALID_QUANTITY', '数量不正确')
}

export const yuan = (fen: number) => (fen / 100).toFixed(2)
