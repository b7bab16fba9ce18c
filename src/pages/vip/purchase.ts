import { topPage, type OpenPage } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { getPlatformFamily, isAndroidApp, isIosApp, isWeixinMiniProgram } from '@/utils/device/platform'
import { createPayError } from '@/utils/mall/pay-errors'
import {
  alipayParams,
  ensureAlipayReady,
  ensureWechatPayReady,
  requestPayment,
  wechatAppParams,
  type PayMethod,
  type PayParams,
} from '@/utils/mall/pay-providers'

import { buyFromApple } from './apple'

interface VipPayResult {
  platform: 'android' | 'ios'
  orderNo?: string
  method: PayMethod | 'apple'
}

async function buyByAlipay(page: OpenPage | undefined, planKey: string) {
  await ensureAlipayReady()
  const answer = await apiClient.post<PayParams>('/vip/orders/alipay', { planKey, sourcePlatform: getPlatformFamily() })
  const orderInfo = alipayParams(answer)
  await ensureAlipayReady()
  await requestPayment(page, 'alipay', { orderInfo })
  return answer.orderNo
}

async function buyByWechat(page: OpenPage | undefined, planKey: string) {
  await ensureWechatPayReady()
  const answer = await apiClient.post<PayParams>('/vip/orders/wechat', { planKey, payScene: 'app', sourcePlatform: getPlatformFamily() })
  const orderInfo = wechatAppParams(answer)
  await ensureWechatPayReady()
  await requestPayment(page, 'wxpay', { orderInfo })
  return answer.orderNo
}

/** Buys a membership. It can become active only a while later. */
export async function purchaseVipPlan({ key }: { key?: string }, method: PayMethod = 'wxpay'): Promise<VipPayResult> {
  if (!key) throw new Error('VIP_PLAN_REQUIRED')
  const page = topPage()
  if (isAndroidApp()) return { platform: 'android', orderNo: await (method === 'alipay' ? buyByAlipay : buyByWechat)(page, key), method }
  if (method === 'alipay' && (isWeixinMiniProgram() || isIosApp())) throw createPayError('PAYMENT_METHOD_NOT_SUPPORTED')
  if (!isIosApp()) throw createPayError('PLATFORM_NOT_SUPPORTED')
  return { platform: 'ios', orderNo: await buyFromApple(page, key), method: 'apple' }
}
