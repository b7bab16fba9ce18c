/** Prices come as numbers or decimal texts, and are shown as they came. */
export type Price = number | string

export interface ProductSpec {
  id: number
  /** The group, of which one spec can be chosen. */
  spec_name: string
  spec_value: string
  /** Without one, or with 0, the product's price holds. */
  price?: Price
  stock: number
}

export interface Product {
  id: number
  name: string
  subtitle?: string
  price: Price
  original_price?: Price
  stock: number
  sales?: number
  main_image?: string
  images?: string[]
  tags?: string[]
  category?: { name?: string }
  description?: string
  /** HTML of the backend's. */
  detail?: string
  specs?: ProductSpec[]
  /** In the list of favourites. */
  favorite_time?: string
}

export interface ProductCategory {
  id: number
  name: string
  icon?: string
  description?: string
}

export interface ProductReview {
  id: number
  user?: { nickname?: string; avatar?: string }
  rating: number
  content?: string
  images?: string[]
  tags?: string[]
  created_at?: string
  reply_content?: string
  reply_time?: string
}

export interface ProductReviewStats {
  average_rating: number
  total_count: number
  rating_distribution?: Record<string, number>
}

/** The last of the chosen specs that has a price sets it. */
export const priceOf = (product: Pick<Product, 'price'>, specs: Pick<ProductSpec, 'price'>[]): Price =>
  specs.findLast(({ price }) => Number(price) > 0)?.price ?? product.price

/** How an order or a cart names what was chosen. */
export interface SpecFields {
  spec_id?: number
  spec_ids?: number[]
}

export function specFields(ids: number[]): SpecFields {
  if (!ids.length) return {}
  return ids.length === 1 ? { spec_id: ids[0] } : { spec_ids: ids }
}
