import type { AvailableCoupon, UserCoupon } from '../../src/pages/coupon/coupons'
import { area, bodyOf, caller, notFound, ok, refuse, signedIn } from '../http'
import { DAY } from '../times'
import type { User } from '../user/users'

export interface Coupon {
  id: number
  userId: number
  name: string
  description: string
  /** "amount" takes off yuan, "discount" leaves so many tenths to pay, "free" all of it. */
  type: 'amount' | 'discount' | 'free'
  discount: number
  min_amount: number
  scope_type: 'mall' | 'all' | 'service'
  scope_summary: string
  source: string
  expiresAt: number
  used?: boolean
}

let lastId = 0

const coupon = (
  userId: number,
  name: string,
  type: Coupon['type'],
  discount: number,
  min_amount: number,
  days: number,
  more: Partial<Coupon> = {},
) => ({
  id: (lastId += 1),
  userId,
  name,
  description: min_amount ? `满${min_amount}元可用` : '无门槛',
  type,
  discount,
  min_amount,
  scope_type: 'mall' as const,
  scope_summary: '商城商品可用',
  source: 'activity',
  expiresAt: Date.now() + days * DAY,
  ...more,
})

export const coupons: Coupon[] = [
  coupon(1, '商城满减券', 'amount', 15, 99, 12),
  coupon(1, '换季大扫除', 'discount', 8.5, 0, 5, { description: '洗护、猫砂都能用' }),
  coupon(1, '生日礼物', 'free', 0, 0, 20, {
    scope_type: 'all',
    scope_summary: '全场通用',
    source: 'birthday',
    description: '本单免费，祝奶茶四岁快乐',
  }),
  coupon(1, '囤粮券', 'amount', 60, 499, 30),
  coupon(1, '双十一剩下的券', 'amount', 20, 150, -3),
  coupon(1, '新人见面礼', 'amount', 10, 0, 40, { used: true, source: 'register' }),
  coupon(2, '新人见面礼', 'amount', 10, 0, 40, { source: 'register' }),
]

const isExpired = ({ expiresAt }: Coupon) => expiresAt < Date.now()

/** What a coupon takes off an amount, both in fen. */
export function discountOf({ type, discount, min_amount }: Coupon, amount: number): number {
  if (amount < min_amount * 100) return 0
  if (type === 'free') return amount
  if (type === 'discount') return amount - Math.round((amount * discount) / 10)
  return Math.min(amount, Math.round(discount * 100))
}

/** An unused coupon of this user for the mall. */
export function usableCoupon(user: User, id: unknown): Coupon {
  const found = coupons.find(one => one.id === Number(id) && one.userId === user.id && one.scope_type !== 'service')
  return found && !found.used && !isExpired(found) ? found : refuse(409, 'COUPON_NOT_USABLE', '这张优惠券不能用了，请重新选择')
}

const STATES = [
  (one: Coupon) => !one.used && !isExpired(one),
  (one: Coupon) => Boolean(one.used),
  (one: Coupon) => !one.used && isExpired(one),
]

export const couponCalls = area()

couponCalls.get('/coupons/user', signedIn, call => {
  const { status, scope_type } = call.req.query()
  const isWanted = STATES[Number(status ?? 0)] ?? STATES[0]!
  const own = coupons.filter(one => one.userId === caller(call).id && isWanted(one))
  const fitting = scope_type ? own.filter(one => [scope_type, 'all'].includes(one.scope_type)) : own
  // The order page asks for no page and shows all of them.
  const limit = call.req.query('page') ? Math.max(1, Number(call.req.query('limit')) || 10) : fitting.length
  const from = (Math.max(1, Number(call.req.query('page')) || 1) - 1) * limit
  return ok<{ coupons: UserCoupon[]; pagination: object }>(call, {
    coupons: fitting.slice(from, from + limit).map(({ id, source, expiresAt, userId: _userId, used: _used, ...face }): UserCoupon => ({
      id,
      source,
      expire_time: new Date(expiresAt).toISOString(),
      coupon: face,
    })),
    pagination: { total: fitting.length, total_pages: Math.ceil(fitting.length / Math.max(1, limit)) },
  })
})

/** What everybody can get, once each. */
const offers = [
  { ...coupon(0, '周末罐头券', 'amount', 8, 59, 14), audience_type: 'all', description: '周末也要吃好' },
  { ...coupon(0, '会员专享九折', 'discount', 9, 0, 30), audience_type: 'vip', description: '会员的毛孩子先挑' },
  { ...coupon(0, '新朋友见面礼', 'amount', 20, 100, 7), audience_type: 'new_user', description: '注册七天内可领' },
]

const isNew = ({ joinedAt = 0 }: User) => joinedAt > Date.now() - 7 * DAY

function refusalFor(user: User, offer: (typeof offers)[number]): string {
  if (coupons.some(one => one.userId === user.id && one.name === offer.name)) return '你已经领过了'
  if (offer.audience_type === 'vip' && !user.isVip) return '开通会员后可领取'
  return offer.audience_type === 'new_user' && !isNew(user) ? '仅限新用户' : ''
}

couponCalls.get('/coupons/available', signedIn, call => {
  const user = caller(call)
  return ok<{ coupons: AvailableCoupon[] }>(call, {
    coupons: offers.map((offer): AvailableCoupon => {
      const receive_reason = refusalFor(user, offer)
      const { userId: _userId, expiresAt: _expiresAt, source: _source, ...face } = offer
      return { ...face, can_receive: !receive_reason, receive_reason }
    }),
  })
})

couponCalls.post('/coupons/receive', signedIn, async call => {
  const user = caller(call)
  const { couponId } = await bodyOf(call)
  const offer = offers.find(({ id }) => id === couponId) ?? notFound('优惠券不存在')
  const reason = refusalFor(user, offer)
  if (reason) refuse(409, 'CANNOT_RECEIVE', reason)
  const { audience_type: _audience, ...face } = offer
  coupons.push({ ...face, id: (lastId += 1), userId: user.id, source: 'manual' })
  return ok(call)
})
