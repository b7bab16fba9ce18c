import type { ExpressInfo, ExpressTrack, PickupInfo } from '../../src/pages/mall/order'
import { wallClock } from '../times'
import { stepsDone, timeOfStep, type Order } from './orders'

/** What happens to a parcel, after so many steps. */
const stationsOf = ({ address: { city } }: Order) => [
  { after: 1, code: 1, state: '已揽收', text: '【杭州市】快递员已取件，准备发往杭州转运中心' },
  { after: 2, code: 0, state: '运输中', text: '【杭州市】离开杭州转运中心，发往下一站' },
  { after: 4, code: 0, state: '运输中', text: `【${city}】到达转运中心，正在分拣` },
  { after: 5, code: 5, state: '派送中', text: `【${city}】快递员正在为您派件，请保持电话畅通` },
  { after: 7, code: 5, state: '派送中', text: `【${city}】包裹已到驿站，请凭取件码领取` },
  { after: 9, code: 3, state: '已签收', text: `【${city}】已签收，感谢使用，期待再次为您服务` },
]
const AT_STATION = 7
const SIGNED = 9

const clock = (time: number) => wallClock(time).replace('T', ' ')

function pickupOf(order: Order, steps: number): PickupInfo | undefined {
  if (steps < AT_STATION - 2 || steps >= SIGNED) return undefined
  const station = { pickupStation: '小区南门驿站', pickupAddress: `${order.address.poi_name}南门 15 号，9:00–21:00` }
  if (steps < AT_STATION) return { hasPickupCode: false, pickupCodeFlag: false, registeredAt: clock(order.shippedAt!), ...station }
  return { hasPickupCode: true, pickupCode: `3-${(order.id % 9) + 1}-${1000 + (order.id % 9000)}`, pickupCodeFlag: true, ...station }
}

export const isSent = ({ shippedAt }: Order) => shippedAt !== undefined

export function expressOf(order: Order): ExpressInfo {
  if (!isSent(order)) return { success: false, message: '商家还没有发货，暂时查不到物流' }
  const steps = order.receivedAt ? SIGNED : stepsDone(order)
  const passed = stationsOf(order).filter(({ after }) => after <= steps)
  const { code, state } = passed.at(-1)!
  const tracks = passed.map(({ after, text }): ExpressTrack => ({ context: text, ftime: clock(timeOfStep(order, after)) }))
  const pickupInfo = pickupOf(order, steps)
  return {
    success: true,
    data: { state, stateCode: code, ischeck: steps >= SIGNED, tracks: tracks.toReversed(), pickupInfo },
    orderInfo: { shipping_company: order.company, shipping_no: order.shippingNo },
    pickupInfo,
  }
}
