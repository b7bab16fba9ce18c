import { formatTime } from '@/utils/dates'
import type { CouponFace } from '@/utils/mall/coupon'
import { toNumber } from '@/utils/numbers'

/** With the shops where it is taken. */
export interface ScopedCoupon extends CouponFace {
  scope_type?: string
  scope_summary?: string
}

export interface UserCoupon {
  id: number
  source?: string
  expire_time?: string
  coupon?: ScopedCoupon
}

export interface AvailableCoupon extends ScopedCoupon {
  id: number
  description?: string
  audience_type?: string
  can_receive?: boolean
  receive_reason?: string
}

const SOURCES: Record<string, string> = {
  manual: '手动领取',
  register: '注册赠送',
  admin_grant: '管理员发放',
  admin_batch_grant: '批量发放',
  birthday: '生日福利',
  activity: '活动发放',
}
export const sourceText = ({ source = '' }: UserCoupon) => (Object.hasOwn(SOURCES, source) ? SOURCES[source]! : '平台发放')

export function thresholdText({ type, min_amount }: CouponFace = {}): string {
  if (type === 'free') return '本单免费'
  return toNumber(min_amount) > 0 ? `满${min_amount}元可用` : '无门槛'
}

export const infoText = ({ coupon, expire_time }: UserCoupon) =>
  `${thresholdText(coupon)} · ${formatTime(expire_time, 'YYYY.MM.DD') || '--'}前可用`

const AUDIENCES: Record<string, string> = { vip: '仅 VIP 用户可领取', new_user: '仅新用户可领取', specified_users: '仅指定用户可领取' }
export function eligibilityHint({ can_receive, audience_type = '', receive_reason }: AvailableCoupon): string {
  if (!can_receive) return receive_reason || '当前不可领取'
  return (Object.hasOwn(AUDIENCES, audience_type) && AUDIENCES[audience_type]) || '领取后下单自动抵扣'
}
