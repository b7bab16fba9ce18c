import type { Price, Product, SpecFields } from './product'

export interface CartItem {
  id: number
  product?: Pick<Product, 'id' | 'name' | 'main_image' | 'price' | 'original_price' | 'stock'>
  /** What the row shows and costs; of several specs only the joined value is shown. */
  spec?: { spec_name?: string; spec_value?: string; price?: Price; stock?: number }
  spec_id?: number
  spec_ids?: number[]
  is_multi_spec?: boolean
  quantity: number
}

export interface OrderDraftItem extends SpecFields {
  product_id: number
  quantity: number
}

/** What the cart or a product hands to the order page. */
export interface OrderDraft {
  items: OrderDraftItem[]
  /** The lines of the cart that the items came from, in the same order. */
  cart_ids?: number[]
}

/** The cart keeps its draft here for the order page; no other key is ever read or removed by it. */
export const ORDER_DRAFT_PREFIX = 'mall_order_draft:'
