import type { Price } from './product'

export type MallOrderStatus = 'pending_payment' | 'pending_delivery' | 'delivered' | 'received' | 'completed' | 'cancelled'

export interface ExpressTrack {
  context: string
  ftime: string
}

/** A parcel that waits at a station or in a locker. */
export interface PickupInfo {
  hasPickupCode?: boolean
  pickupCode?: string
  /** True when it has arrived and the code isn't known yet. */
  pickupCodeFlag?: boolean
  registeredAt?: string
  pickupStation?: string
  pickupAddress?: string
}

export interface ExpressInfo {
  success: boolean
  message?: string
  data?: {
    /** In words, and as a number from 0 to 6. */
    state?: string
    stateCode?: number
    /** Set once it has been signed for. */
    ischeck?: boolean | number | string
    /** The newest first. */
    tracks?: ExpressTrack[]
    pickupInfo?: PickupInfo
  }
  orderInfo?: { shipping_company?: string; shipping_no?: string }
  pickupInfo?: PickupInfo
}

export interface ProductOrderItem {
  id: number
  product_id?: number
  product_name: string
  product_image?: string
  spec_name?: string
  spec_value?: string
  price: Price
  quantity: number
  is_reviewed?: boolean
  review?: { rating: number; content?: string }
}

export interface ProductOrder {
  id: number
  order_no: string
  status: MallOrderStatus
  items?: ProductOrderItem[]
  total_amount?: Price
  shipping_fee?: Price
  discount_amount?: Price
  pay_amount?: Price
  remarks?: string
  create_time?: string
  payment_time?: string
  shipping_time?: string
  receive_time?: string
  shipping_company?: string
  shipping_no?: string
  address_info?: { name?: string; phone?: string; province?: string; city?: string; district?: string; detail?: string }
  latestLogistics?: ExpressTrack
  all_reviewed?: boolean
  expressInfo?: ExpressInfo
  pickupInfo?: PickupInfo
}

export interface OrderReviewStatus {
  all_reviewed?: boolean
  order?: ProductOrder
}
