import { topPage, type OpenPage } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { getPlatformFamily, isAppPlatform, isWeixinMiniProgram } from '@/utils/device/platform'
import { createPayError, resolveMallPayErrorMessage } from '@/utils/mall/pay-errors'
import {
  alipayParams,
  ensureAlipayReady,
  ensureWechatPayReady,
  requestPayment,
  wechatAppParams,
  type PayMethod,
  type PayParams,
} from '@/utils/mall/pay-providers'
import { apiPath, withQuery } from '@/utils/paths'
import { fieldsOf } from '@/utils/record'

import type { MallOrderStatus, ProductOrder } from '../order'

interface MallPayResult {
  platform: 'miniapp' | 'app'
  orderId: string
  method: PayMethod
}

async function payInMiniProgram(page: OpenPage | undefined, orderId: string) {
  const path = apiPath`/product-orders/${orderId}/wechat-params`
  const answer = await apiClient.post<PayParams>(path, { payScene: 'jsapi', sourcePlatform: 'miniapp' }, true)
  if (!answer?.paymentParams) throw createPayError('PAYMENT_PARAMS_MISSING')
  const { timeStamp, nonceStr, package: prepaid, signType, paySign } = fieldsOf(answer.paymentParams)
  await requestPayment(page, 'wxpay', { timeStamp, nonceStr, package: prepaid, signType, paySign })
}

async function payByAlipay(page: OpenPage | undefined, orderId: string) {
  await ensureAlipayReady()
  const path = apiPath`/product-orders/${orderId}/alipay-params`
  const answer = await apiClient.post<PayParams>(path, { sourcePlatform: getPlatformFamily() }, true)
  await requestPayment(page, 'alipay', { orderInfo: alipayParams(answer) })
}

async function payByWechat(page: OpenPage | undefined, orderId: string) {
  await ensureWechatPayReady()
  const path = apiPath`/product-orders/${orderId}/wechat-params`
  const answer = await apiClient.post<PayParams>(path, { payScene: 'app', sourcePlatform: getPlatformFamily() }, true)
  await requestPayment(page, 'wxpay', { orderInfo: wechatAppParams(answer) })
}

/** Pays an order that the backend has made. Its provider, and not the app, tells the backend. */
async function payMallOrder(orderId: string, method: PayMethod = 'wxpay'): Promise<MallPayResult> {
  if (!orderId) throw createPayError('ORDER_NOT_FOUND')
  const page = topPage()
  if (isWeixinMiniProgram()) {
    if (method === 'alipay') throw createPayError('PAYMENT_METHOD_NOT_SUPPORTED')
    await payInMiniProgram(page, orderId)
    return { platform: 'miniapp', orderId, method }
  }
  if (!isAppPlatform()) throw createPayError('PLATFORM_NOT_SUPPORTED')
  await (method === 'alipay' ? payByAlipay : payByWechat)(page, orderId)
  return { platform: 'app', orderId, method }
}

export const PAY_BIZ_TYPE = { MALL: 'mall' } as const

const PAID: readonly MallOrderStatus[] = ['pending_delivery', 'delivered', 'received', 'completed']

/** What the pay page needs to know of each kind of order. */
export const PAY_BIZ_CONFIGS = {
  [PAY_BIZ_TYPE.MALL]: {
    orderDetailPath: (id: string) => apiPath`/product-orders/${id}`,
    orderDetailPage: (id: string) => withQuery('/pages/mall/order-detail', { id }),
    orderSuccessPage: (id: string) => withQuery('/pages/mall/order-success', { id }),
    paidStatuses: PAID,
    resolvePayAmount: ({ pay_amount }: ProductOrder) => Number(pay_amount || 0),
    payOrder: payMallOrder,
    resolveError: resolveMallPayErrorMessage,
  },
} as const
