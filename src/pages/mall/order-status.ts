import type { ExpressInfo, ExpressTrack, MallOrderStatus, OrderReviewStatus, PickupInfo, ProductOrder, ProductOrderItem } from './order'

/** Where the parcel of a sent order stands, in the order of the carriers' numbers. */
const EXPRESS_STATES = [
  'express_in_transit',
  'express_collected',
  'express_problem',
  'express_received',
  'express_rejected',
  'express_delivering',
  'express_returned',
] as const
type ExpressState = (typeof EXPRESS_STATES)[number]
type OrderState = MallOrderStatus | ExpressState
type Tone = 'pending' | 'processing' | 'shipped' | 'completed' | 'cancelled'

const STATES: Record<OrderState, [text: string, description: string, tone: Tone]> = {
  pending_payment: ['待支付', '请在30分钟内完成支付，否则订单将自动取消', 'pending'],
  pending_delivery: ['待发货', '商家正在准备您的商品，请耐心等待', 'processing'],
  delivered: ['已发货', '商品已发出，正在运输途中', 'shipped'],
  received: ['已收货', '商品已送达，感谢您的购买', 'completed'],
  completed: ['已完成', '订单已完成，期待您的再次光临', 'completed'],
  cancelled: ['已取消', '订单已取消，如有疑问请联系客服', 'cancelled'],
  express_in_transit: ['运输中', '您的包裹正在运输途中，请耐心等待', 'shipped'],
  express_collected: ['已揽收', '快递员已收取您的包裹，正在处理中', 'shipped'],
  express_problem: ['异常', '包裹遇到问题，请联系快递公司或客服', 'cancelled'],
  express_received: ['已签收', '包裹已送达，感谢您的购买！', 'completed'],
  express_rejected: ['退签', '包裹被拒收，正在处理中', 'cancelled'],
  express_delivering: ['派送中', '包裹正在派送中，请注意接收', 'shipped'],
  express_returned: ['退回', '包裹正在退回，请联系客服', 'cancelled'],
}

const ICONS: Record<Tone, string> = {
  pending: 'order-status-pending-payment',
  processing: 'order-status-pending-delivery',
  shipped: 'order-status-shipped',
  completed: 'order-status-completed',
  cancelled: 'order-status-cancelled',
}

/** A state that the app doesn't know shows its own name. */
const rowOf = (key: string) => (Object.hasOwn(STATES, key) ? STATES[key as OrderState] : undefined)
export const getStatusText = (key: string) => rowOf(key)?.[0] ?? key
export const getStatusDesc = (key: string) => rowOf(key)?.[1] ?? ''
export const getTone = (key: string) => rowOf(key)?.[2]
export const getStatusIcon = (key: string) => ICONS[getTone(key) ?? 'processing']

const COMPANIES = new Map([
  ['shunfeng', '顺丰速运'],
  ['zhongtong', '中通快递'],
  ['yuantong', '圆通速递'],
  ['huitongkuaidi', '百世快递'],
  ['shentong', '申通快递'],
  ['yunda', '韵达速递'],
  ['ems', 'EMS'],
  ['jd', '京东快递'],
  ['zhaijisong', '宅急送'],
  ['debangkuaidi', '德邦快递'],
  ['shansong', '闪送'],
  ['jtexpress', '极兔速递'],
])
export const getExpressCompanyName = (code = '') => COMPANIES.get(code) ?? code

export const shouldShowLogistics = ({ status, shipping_company, shipping_no }: ProductOrder) =>
  ['delivered', 'received', 'completed'].includes(status) && Boolean(shipping_company && shipping_no)

/** The parcel of a sent order says more than the order. */
export function getCurrentStatus({ status, expressInfo }: ProductOrder): OrderState {
  const data = expressInfo?.data
  if (status !== 'delivered' || !data) return status
  if (data.ischeck) return 'express_received'
  return (data.state && EXPRESS_STATES[data.stateCode ?? -1]) || 'delivered'
}

const allReviewed = (items?: ProductOrderItem[]) => (items?.length ? items.every(({ is_reviewed }) => is_reviewed === true) : undefined)

export const isOrderAllReviewed = (order?: ProductOrder) => (order?.id ? (order.all_reviewed ?? allReviewed(order.items) ?? false) : false)

/** Nothing when the answer doesn't say. */
export const reviewedByStatus = (answer?: OrderReviewStatus) =>
  answer?.all_reviewed ?? answer?.order?.all_reviewed ?? allReviewed(answer?.order?.items)

export const getProductId = (item?: ProductOrderItem & { product?: { id?: number }; productId?: number }) =>
  item?.product_id ?? item?.product?.id ?? item?.productId

export const hasPickupCode = (pickup?: PickupInfo) => Boolean(pickup?.hasPickupCode && pickup.pickupCode)

/** The client drops every `null`, and a flag that is missing says nothing. */
export const shouldShowPickupInfo = (pickup?: PickupInfo) =>
  pickup !== undefined &&
  Boolean(
    pickup.hasPickupCode || pickup.pickupCodeFlag !== undefined || pickup.registeredAt || pickup.pickupStation || pickup.pickupAddress,
  )

export function getPickupHint(pickup?: PickupInfo): string {
  if (!pickup) return ''
  if (pickup.pickupCodeFlag === true) return '已到驿站/快递柜，取件码待同步'
  return pickup.registeredAt ? '包裹入站后会在这里显示取件码' : '暂无取件码信息'
}

export const pickupOf = (express?: ExpressInfo) => express?.pickupInfo ?? express?.data?.pickupInfo
export const latestTrack = (express?: ExpressInfo): ExpressTrack | undefined => (express?.success ? express.data?.tracks?.[0] : undefined)

export interface OrderAction {
  text: string
  type: 'primary' | 'default'
  action: 'pay' | 'cancel' | 'confirm' | 'logistics' | 'rebuy' | 'review'
}

const ACTIONS = {
  pay: { text: '立即支付', type: 'primary', action: 'pay' },
  cancel: { text: '取消订单', type: 'default', action: 'cancel' },
  confirm: { text: '确认收货', type: 'primary', action: 'confirm' },
  logistics: { text: '查看物流', type: 'default', action: 'logistics' },
  rebuy: { text: '再次购买', type: 'default', action: 'rebuy' },
  review: { text: '评价商品', type: 'primary', action: 'review' },
} satisfies Record<string, OrderAction>

const UNSENT = new Map<MallOrderStatus, OrderAction[]>([
  ['pending_payment', [ACTIONS.pay, ACTIONS.cancel]],
  ['pending_delivery', [ACTIONS.cancel]],
])
const isOver = (status: MallOrderStatus) => status === 'received' || status === 'completed'

/** The buttons of a card in the list. */
export function getListActions(order: ProductOrder): OrderAction[] {
  if (order.status === 'delivered') return [ACTIONS.logistics, ACTIONS.confirm]
  if (isOver(order.status)) return [ACTIONS.logistics, ACTIONS.rebuy, ...(isOrderAllReviewed(order) ? [] : [ACTIONS.review])]
  return UNSENT.get(order.status) ?? []
}

/** The buttons below a single order, which knows where its parcel is. */
export function getDetailActions(order: ProductOrder, reviewed: boolean): OrderAction[] {
  if (order.status === 'delivered') {
    const isNear = ['express_received', 'express_delivering', 'delivered'].includes(getCurrentStatus(order))
    return isNear ? [ACTIONS.confirm] : []
  }
  if (isOver(order.status)) return [...(reviewed ? [] : [ACTIONS.review]), ACTIONS.rebuy]
  return UNSENT.get(order.status) ?? []
}
