import { apiClient } from '@/utils/api/client'
import { wasRefused } from '@/utils/errors'
import { toFen } from '@/utils/mall/money'
import { apiPath } from '@/utils/paths'

import { priceOf, type Price, type Product } from '../product'
import type { DraftLine } from './draft'

interface OrderConfirmItem extends DraftLine {
  product_name: string
  product_image?: string
  spec_name?: string
  spec_value?: string
  is_multi_spec: boolean
  price: Price
}

function lineOf(line: DraftLine, product: Product): OrderConfirmItem {
  const { spec_id, spec_ids = [] } = line.item
  const ids = spec_ids.length ? spec_ids : [spec_id]
  const specs = ids.flatMap(id => product.specs?.find(spec => spec.id === id) ?? [])
  const isMulti = spec_ids.length > 0 && specs.length > 0
  return {
    ...line,
    product_name: product.name,
    product_image: product.main_image,
    spec_name: isMulti ? '规格' : specs[0]?.spec_name,
    spec_value: specs.map(({ spec_value }) => spec_value).join(' + ') || undefined,
    is_multi_spec: isMulti,
    price: priceOf(product, specs),
  }
}

/** The lines with today's names and prices; a product that is gone has none. */
export async function loadLines(draft: DraftLine[]): Promise<OrderConfirmItem[]> {
  const lines: OrderConfirmItem[] = []
  for (const line of draft) {
    try {
      const answer = await apiClient.get<{ product?: Product }>(apiPath`/products/${line.item.product_id}`)
      if (answer?.product) lines.push(lineOf(line, answer.product))
    } catch (error) {
      if (!wasRefused(error)) throw error
    }
  }
  return lines
}

/** In fen. */
export const goodsAmount = (lines: OrderConfirmItem[]) =>
  lines.reduce((sum, { price, item }) => sum + toFen(price) * Math.trunc(Number(item.quantity)), 0)
