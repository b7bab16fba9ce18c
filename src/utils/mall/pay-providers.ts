import { failure, log, phone, topPage, type OpenPage, type PaymentProvider } from '@/phone'
import { fieldsOf } from '@/utils/record'

import { createPayError } from './pay-errors'

export type PayMethod = 'wxpay' | 'alipay'

/** Rejects with one of the codes when the provider isn't part of the app, or its own app isn't there. */
async function ensurePaymentProviderReady(id: PaymentProvider, missingCode: string, notReadyCode: string) {
  const payment = phone.payment
  const providers: unknown = await payment?.providers()
  if (!Array.isArray(providers) || !providers.includes(id) || !payment?.channels) throw createPayError(missingCode)
  const channels = await payment.channels().catch((error: unknown) => {
    log.warn('the payment channels could not be read', error)
    throw createPayError(notReadyCode)
  })
  const channel = channels.find(one => one.id === id)
  if (!channel) throw createPayError(missingCode)
  if (channel.serviceReady === false) throw createPayError(notReadyCode)
  return channel
}

export const ensureWechatPayReady = () => ensurePaymentProviderReady('wxpay', 'WXPAY_PROVIDER_MISSING', 'WXPAY_NOT_READY')
export const ensureAlipayReady = () => ensurePaymentProviderReady('alipay', 'ALIPAY_PROVIDER_MISSING', 'ALIPAY_NOT_READY')

/** What the backend prepares for a provider. */
export interface PayParams {
  paymentParams?: unknown
  payScene?: string
  pay_scene?: string
  orderNo?: string
}

const has = (params: unknown, ...names: string[]) => names.every(name => Boolean(fieldsOf(params)[name]))

/** The parameters for WeChat's own app, which differ from those of its mini-programs. */
export function wechatAppParams(answer: PayParams | undefined): unknown {
  const { paymentParams, payScene, pay_scene } = answer ?? {}
  const scene = String(payScene || pay_scene || '').toLowerCase()
  const isForPage = has(paymentParams, 'timeStamp', 'nonceStr', 'package', 'paySign')
  if (scene ? scene !== 'app' : isForPage) throw createPayError('APP_PAY_SCENE_MISMATCH')
  if (!has(paymentParams, 'appid', 'partnerid', 'prepayid', 'noncestr', 'timestamp', 'sign'))
    throw createPayError(paymentParams ? 'APP_PAYMENT_PARAMS_INVALID' : 'PAYMENT_PARAMS_MISSING')
  return paymentParams
}

export function alipayParams(answer: PayParams | undefined): string {
  const { paymentParams } = answer ?? {}
  if (!paymentParams) throw createPayError('ALIPAY_PARAMS_MISSING')
  if (typeof paymentParams !== 'string') throw createPayError('APP_PAYMENT_PARAMS_INVALID')
  return paymentParams
}

/** Succeeds once the user has paid in the provider's app. Who has left the page that wanted it isn't asked any more. */
export function requestPayment(page: OpenPage | undefined, provider: PaymentProvider, details: Record<string, unknown>) {
  if (!phone.payment) throw createPayError('PLATFORM_NOT_SUPPORTED')
  if (topPage() !== page) throw failure('requestPayment:fail cancel')
  return phone.payment.pay({ provider, ...details })
}
