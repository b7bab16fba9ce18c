import type { PricingAnswer, VipStatus } from '../../src/pages/vip/membership'
import type { VipPlan } from '../../src/pages/vip/plans'
import type { PayParams } from '../../src/utils/mall/pay-providers'
import type { User } from '../user/users'
import { area, bodyOf, caller, ok, refuse, signedIn, textOf, type Call } from '../http'
import { DAY } from '../times'
import { alipayParams, openTrade, wechatAppParams } from './payments'

const plans = [
  { key: 'month', label: '月卡会员', price: 15, originalPrice: 25, durationDays: 30, badge: '轻量', tagLine: '', subtitle: '先试一个月' },
  { key: 'quarter', label: '季卡会员', price: 39, originalPrice: 75, durationDays: 90, badge: '最热门', tagLine: '', subtitle: '' },
  { key: 'year', label: '年卡会员', price: 128, originalPrice: 300, durationDays: 365, badge: '最划算', tagLine: '', subtitle: '' },
].map((plan): Required<VipPlan> => ({ ...plan, appleProductId: `app.pawlyra.vip.${plan.key}` }))

interface Membership {
  planKey: string
  until: number
  provider: 'apple' | 'wechat' | 'alipay'
}

const memberships = new Map<number, Membership>([
  [1, { planKey: 'year', until: Date.now() + 214 * DAY, provider: 'alipay' }],
  [4, { planKey: 'month', until: Date.now() + 6 * DAY, provider: 'wechat' }],
])

const planOf = (key: unknown) => plans.find(plan => plan.key === key) ?? refuse(404, 'VIP_PLAN_NOT_FOUND', '套餐已下架，请重新选择')

function extend(user: User, planKey: string, provider: Membership['provider']) {
  const from = Math.max(Date.now(), memberships.get(user.id)?.until ?? 0)
  memberships.set(user.id, { planKey, until: from + planOf(planKey).durationDays * DAY, provider })
  user.isVip = true
}

export const vip = area()

vip.get('/vip/pricing', call =>
  ok<PricingAnswer>(call, {
    hero: { subtitle: '毛孩子的口粮，先打个九折' },
    plans,
    benefits: [
      { title: '全面提醒', desc: '疫苗驱虫到期前三天提醒' },
      { title: '健康档案', desc: '体重曲线和病历不限条数' },
      { title: '专属折扣', desc: '可领一张商城九折券' },
      { title: '免费预约', desc: '合作医院预约免手续费' },
      { title: '安心保障', desc: '纠纷先行赔付' },
      { title: '专属客服', desc: '7×24 小时在线' },
    ],
    wechatOnly: false,
    pagePlatforms: ['android', 'ios'],
    defaultPlanKey: 'quarter',
  }),
)

vip.get('/vip/status', signedIn, call => {
  const { id, isVip } = caller(call)
  const membership = memberships.get(id)
  if (!membership || membership.until < Date.now()) return ok<VipStatus>(call, { isVip })
  const { planKey, until, provider } = membership
  return ok<VipStatus>(call, {
    isVip: true,
    planKey,
    planLabel: planOf(planKey).label,
    expireTime: new Date(until).toISOString(),
    remainingDays: Math.ceil((until - Date.now()) / DAY),
    pendingChange: false,
    isSubscription: provider === 'apple',
    provider,
  })
})

let lastOrder = 0
const orderNo = () => `VIP${Date.now()}${(lastOrder += 1)}`

/** An order that a provider pays; its word alone starts the membership. */
async function open(call: Call, provider: 'wechat' | 'alipay') {
  const user = caller(call)
  const { key, label, price } = planOf((await bodyOf(call)).planKey)
  return openTrade({ subject: `Pawlyra ${label}`, amount: Math.round(price * 100), paid: () => extend(user, key, provider) })
}

vip.post('/vip/orders/alipay', signedIn, async call =>
  ok<PayParams>(call, { orderNo: orderNo(), paymentParams: alipayParams(await open(call, 'alipay')) }),
)

vip.post('/vip/orders/wechat', signedIn, async call =>
  ok<PayParams>(call, { orderNo: orderNo(), payScene: 'app', paymentParams: wechatAppParams(await open(call, 'wechat')) }),
)

interface AppleOrder {
  userId: number
  planKey: string
  transactionId?: string
}
const appleOrders = new Map<string, AppleOrder>()

vip.post('/vip/orders/apple', signedIn, async call => {
  const { key, appleProductId } = planOf((await bodyOf(call)).planKey)
  const no = orderNo()
  appleOrders.set(no, { userId: caller(call).id, planKey: key })
  return ok<{ orderNo: string; productId: string }>(call, { orderNo: no, productId: appleProductId })
})

/** The product that the simulated store signed for. */
function boughtProduct(signed: string): unknown {
  try {
    return (JSON.parse(signed) as { productId?: unknown }).productId
  } catch {
    return undefined
  }
}

vip.post('/vip/orders/apple/verify', signedIn, async call => {
  const user = caller(call)
  const body = await bodyOf(call)
  const order = appleOrders.get(textOf(body.orderNo, { name: '订单号', min: 1 }))
  const transactionId = textOf(body.transactionId, { name: '交易号', min: 1 })
  if (!order || order.userId !== user.id) return refuse(404, 'ORDER_NOT_FOUND', '订单不存在或无权访问')
  // The app sends a transaction again when it never heard the answer.
  if (order.transactionId === transactionId) return ok(call)
  const isOther = [...appleOrders.values()].some(other => other.transactionId === transactionId)
  const signed = textOf(body.signedTransactionInfo, { name: '交易凭证', max: 5000 })
  if (order.transactionId || isOther || boughtProduct(signed) !== planOf(order.planKey).appleProductId)
    refuse(400, 'APPLE_TRANSACTION_INVALID', '苹果交易凭证无效')
  order.transactionId = transactionId
  extend(user, order.planKey, 'apple')
  return ok(call)
})
