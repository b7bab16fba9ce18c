import { toNumber } from '@/utils/numbers'

/** What a coupon is worth, and from which amount. */
export interface CouponFace {
  name?: string
  /** "discount" leaves so many tenths to pay, "free" all of it; any other takes off an amount. */
  type?: string
  discount?: number | string
  min_amount?: number | string
}

/** "¥15", "8.5折" or "免费" */
export function couponValue({ type, discount }: CouponFace = {}): string {
  if (type === 'free') return '免费'
  const value = toNumber(discount)
  return type === 'discount' ? `${value.toFixed(1).replace('.0', '')}折` : `¥${value.toFixed(2).replace('.00', '')}`
}
