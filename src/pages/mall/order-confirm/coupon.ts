import { toFen } from '@/utils/mall/money'

import type { Price } from '../product'

interface CouponFace {
  name?: string
  description?: string
  /** "discount" leaves so many tenths to pay, "free" all of it; any other takes off an amount. */
  type?: string
  discount?: Price
  min_amount?: Price
}

export interface UserCoupon extends CouponFace {
  id: number
  expire_time?: string
  coupon?: CouponFace
}

/** The entry's own words hold before those of its coupon. */
export const faceOf = ({ coupon = {}, ...own }: UserCoupon): CouponFace => ({
  name: own.name ?? coupon.name,
  description: own.description ?? coupon.description,
  type: own.type ?? coupon.type,
  discount: own.discount ?? coupon.discount ?? 0,
  min_amount: own.min_amount ?? coupon.min_amount ?? 0,
})

/** "¥15", "8.5折" or "免费" */
export function couponValue(entry: UserCoupon): string {
  const { type, discount } = faceOf(entry)
  if (type === 'free') return '免费'
  return type === 'discount' ? `${discount}折` : `¥${discount}`
}

/** What it takes off this amount, both in fen. */
export function couponDiscount(entry: UserCoupon | undefined, amount: number): number {
  if (!entry) return 0
  const { type, discount, min_amount } = faceOf(entry)
  if (amount < toFen(min_amount)) return 0
  if (type === 'free') return amount
  if (type === 'discount') return Number(discount) > 0 ? amount - Math.round((amount * Number(discount)) / 10) : 0
  return toFen(discount)
}
