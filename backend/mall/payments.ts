import { randomUUID } from 'node:crypto'

import { area, notFound, ok } from '../http'

interface Trade {
  subject: string
  /** In fen. */
  amount: number
  /** Refuses when it can no longer be paid. */
  paid(): void
}

const trades = new Map<string, Trade>()

/** Announces a payment to the providers; their app names it by this id. */
export function openTrade(trade: Trade): string {
  const id = `local-${randomUUID()}`
  trades.set(id, trade)
  return id
}

export const wechatAppParams = (prepayid: string) => ({
  appid: 'wx-pawlyra-local',
  partnerid: '1900000109',
  prepayid,
  package: 'Sign=WXPay',
  noncestr: randomUUID().slice(0, 8),
  timestamp: String(Math.floor(Date.now() / 1000)),
  sign: 'local',
})

export const wechatPageParams = (prepayid: string) => ({
  timeStamp: String(Math.floor(Date.now() / 1000)),
  nonceStr: randomUUID().slice(0, 8),
  package: `prepay_id=${prepayid}`,
  signType: 'RSA',
  paySign: 'local',
})

export const alipayParams = (trade: string) =>
  new URLSearchParams({ app_id: 'local', method: 'alipay.trade.app.pay', out_trade_no: trade }).toString()

const tradeOf = (id: string) => trades.get(id) ?? notFound('没有这笔交易')

/** The side that the providers see: what is to be paid, and their word that it was. */
export const payments = area()

payments.get('/payment-providers/trades/:id', call => {
  const { subject, amount } = tradeOf(call.req.param('id'))
  return ok<{ subject: string; amount: string }>(call, { subject, amount: (amount / 100).toFixed(2) })
})

payments.post('/payment-providers/trades/:id/paid', call => {
  const id = call.req.param('id')
  tradeOf(id).paid()
  trades.delete(id)
  return ok(call)
})
