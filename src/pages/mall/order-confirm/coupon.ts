import type { CouponFace } from '@/utils/mall/coupon'
import { toFen } from '@/utils/mall/money'

/** One that the user holds; it may carry its own words and figures. */
export interface UserCoupon extends CouponFace {
  description?: string
  id: number
  expire_time?: string
  coupon?: CouponFace & { description?: string }
}

/** The entry's own words hold before those of its coupon. */
export const faceOf = ({ coupon = {}, ...own }: UserCoupon) => ({
  name: own.name ?? coupon.name,
  description: own.description ?? coupon.description,
  type: own.type ?? coupon.type,
  discount: own.discount ?? coupon.discount ?? 0,
  min_amount: own.min_amount ?? coupon.min_amount ?? 0,
})

/** What it takes off this amount, both in fen. */
export function couponDiscount(entry: UserCoupon | undefined, amount: number): number {
  if (!entry) return 0
  const { type, discount, min_amount } = faceOf(entry)
  if (amount < toFen(min_amount)) return 0
  if (type === 'free') return amount
  if (type === 'discount') return Number(discount) > 0 ? Math.max(0, amount - Math.round((amount * Number(discount)) / 10)) : 0
  return Math.min(amount, Math.max(0, toFen(discount)))
}
