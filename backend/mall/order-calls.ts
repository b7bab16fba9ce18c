import type { ExpressInfo, OrderReviewStatus, ProductOrder } from '../../src/pages/mall/order'
import type { PayParams } from '../../src/utils/mall/pay-providers'
import { area, bodyOf, caller, ok, refuse, signedIn, type Call } from '../http'
import { expressOf, isSent } from './express'
import { yuan } from './goods'
import { amountToPay, cancel, itemOf, orderOf, ordersOf, pay, placeOrder, type Order } from './orders'
import { alipayParams, openTrade, wechatAppParams, wechatPageParams } from './payments'

const time = (moment?: number) => (moment ? new Date(moment).toISOString() : undefined)
const isReviewed = ({ lines }: Order) => lines.every(({ review }) => review)

function shown(order: Order): ProductOrder {
  const express = isSent(order) ? expressOf(order) : undefined
  const { name, phone, province, city, district, poi_name = '', detail = '' } = order.address
  return {
    id: order.id,
    order_no: order.no,
    status: order.status,
    items: order.lines.map(itemOf),
    total_amount: yuan(order.total),
    shipping_fee: '0.00',
    discount_amount: yuan(order.discount),
    pay_amount: yuan(amountToPay(order)),
    remarks: order.remarks,
    create_time: time(order.createdAt),
    payment_time: time(order.paidAt),
    shipping_time: time(order.shippedAt),
    receive_time: time(order.receivedAt),
    shipping_company: order.company,
    shipping_no: order.shippingNo,
    address_info: { name, phone, province, city, district, detail: `${poi_name}${detail}` },
    all_reviewed: isReviewed(order),
    latestLogistics: express?.data?.tracks?.[0],
    expressInfo: express,
    pickupInfo: express?.pickupInfo,
  }
}

export const orderCalls = area()
const asked = (call: Call) => orderOf(caller(call), call.req.param('id'))

orderCalls.get('/product-orders', signedIn, call => {
  const status = call.req.query('status')
  return ok<{ orders: ProductOrder[] }>(call, {
    orders: ordersOf(caller(call))
      .filter(order => !status || order.status === status)
      .map(shown),
  })
})

orderCalls.get('/product-orders/stats', signedIn, call => {
  const stats: Record<string, number> = {}
  for (const { status } of ordersOf(caller(call))) stats[status] = (stats[status] ?? 0) + 1
  return ok<{ stats: Record<string, number> }>(call, { stats })
})

orderCalls.get('/product-orders/:id', signedIn, call => ok<{ order: ProductOrder }>(call, { order: shown(asked(call)) }))

orderCalls.post('/product-orders', signedIn, async call =>
  ok<{ order: ProductOrder }>(call, { order: shown(placeOrder(caller(call), await bodyOf(call))) }),
)

orderCalls.put('/product-orders/:id/cancel', signedIn, call => {
  const order = asked(call)
  if (!['pending_payment', 'pending_delivery'].includes(order.status))
    refuse(409, 'ORDER_NOT_CANCELLABLE', order.status === 'cancelled' ? '订单已经取消了' : '订单已发货，不能取消了')
  cancel(order)
  return ok(call)
})

orderCalls.put('/product-orders/:id/receive', signedIn, call => {
  const order = asked(call)
  if (order.status !== 'delivered') refuse(409, 'ORDER_NOT_RECEIVABLE', order.receivedAt ? '订单已经确认收货了' : '订单还没有发货')
  order.status = 'received'
  order.receivedAt = Date.now()
  return ok(call)
})

orderCalls.get('/product-orders/:id/express', signedIn, call => ok<ExpressInfo>(call, expressOf(asked(call))))

function tradeFor(order: Order): string {
  if (order.status !== 'pending_payment') refuse(409, 'ORDER_NOT_PAYABLE', '订单状态不正确，不能支付')
  return openTrade({ subject: `Pawlyra 商城订单 ${order.no}`, amount: amountToPay(order), paid: () => pay(order) })
}

orderCalls.post('/product-orders/:id/wechat-params', signedIn, async call => {
  const payScene = (await bodyOf(call)).payScene === 'jsapi' ? 'jsapi' : 'app'
  const trade = tradeFor(asked(call))
  return ok<PayParams>(call, { payScene, paymentParams: payScene === 'jsapi' ? wechatPageParams(trade) : wechatAppParams(trade) })
})

orderCalls.post('/product-orders/:id/alipay-params', signedIn, call =>
  ok<PayParams>(call, { paymentParams: alipayParams(tradeFor(asked(call))) }),
)

orderCalls.get('/product-order-reviews/order/:id/status', signedIn, call => {
  const order = asked(call)
  return ok<OrderReviewStatus>(call, { all_reviewed: isReviewed(order), order: shown(order) })
})
