import { toFen } from '@/utils/mall/money'
import { toNumber } from '@/utils/numbers'

import type { CartItem, OrderDraft } from '../cart-item'
import { specFields } from '../product'

/** A spec that costs 0 costs nothing here; one without a price costs what the product does. */
export const getItemPrice = ({ spec, product }: CartItem) => toNumber(spec?.price ?? product?.price)

export const getItemStock = ({ spec, product }: CartItem) => Math.max(0, Number((spec ?? product)?.stock) || 0)

/** In fen. */
export const totalAmount = (items: CartItem[]) => items.reduce((sum, item) => sum + toFen(getItemPrice(item)) * item.quantity, 0)

export const draftOf = (items: CartItem[]): OrderDraft => ({
  items: items.map(({ product, quantity, spec_id, spec_ids }) => ({
    product_id: product?.id ?? 0,
    quantity,
    ...specFields(spec_ids?.length ? spec_ids : [spec_id ?? []].flat()),
  })),
  cart_ids: items.map(({ id }) => id),
})
