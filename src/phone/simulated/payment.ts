import { ask } from '../browser/dialogs'
import { failure } from '../failure'
import type { Payment, PaymentProvider, Phone } from '../types'
import type { ModelName } from './models'

const PROVIDERS: Partial<Record<ModelName, PaymentProvider[]>> = {
  ios: ['wxpay', 'alipay', 'appleiap'],
  miniprogram: ['wxpay'],
}

const NAMES = { wxpay: '微信支付', alipay: '支付宝', appleiap: 'App Store' }

interface Trade {
  subject: string
  amount: string
}

const CHOICES = ['确认支付', '取消支付', '支付失败']

/** A provider's app that asks what shall happen. It tells the local backend of a payment before the app hears of it. */
export function simulatedPayment(
  model: ModelName,
  { request, origin, lifecycle }: Pick<Phone, 'request' | 'origin' | 'lifecycle'>,
): Payment {
  const providers = PROVIDERS[model] ?? ['wxpay', 'alipay']
  /** Whoever leaves the app and comes back has installed it meanwhile. */
  const missing = new Set<PaymentProvider>()
  lifecycle.onShow(() => missing.clear())

  async function askProvider<Data>(method: 'GET' | 'POST', path: string): Promise<Data> {
    const { statusCode, data } = await request({ url: `${origin}/api/payment-providers/trades/${path}`, method })
    if (statusCode !== 200) throw failure('requestPayment:fail order closed')
    return (data as { data: Data }).data
  }

  async function payTrade(provider: PaymentProvider, id: string) {
    const { subject, amount } = await askProvider<Trade>('GET', id)
    await confirm(provider, `${subject}\n¥${amount}`)
    await askProvider('POST', `${id}/paid`)
    return { errMsg: 'requestPayment:ok' }
  }

  async function confirm(provider: PaymentProvider, content: string) {
    // A store comes with the phone.
    const choices = provider === 'appleiap' ? CHOICES : [...CHOICES, '未安装应用']
    const chosen = await ask({ title: NAMES[provider], content, choices: choices.map(text => ({ text })), sheet: true })
    if (chosen === 1) throw failure('requestPayment:fail cancel')
    if (chosen === 2) throw failure('requestPayment:fail declined')
    if (chosen === 3) {
      missing.add(provider)
      throw failure(`requestPayment:fail ${provider} not installed`)
    }
  }

  /** A store has no trade of the backend's: whoever holds its signed transaction has paid. */
  async function payInStore(productId: string) {
    await confirm('appleiap', productId)
    const transactionIdentifier = crypto.randomUUID()
    const signedTransactionInfo = JSON.stringify({ productId, transactionId: transactionIdentifier })
    return { transactionIdentifier, originalTransactionIdentifier: transactionIdentifier, signedTransactionInfo, transactionReceipt: '' }
  }

  return {
    providers: async () => providers,
    ...(model !== 'miniprogram' && {
      channels: async () => providers.map(id => ({ id, serviceReady: !missing.has(id), requestProducts: async () => {} })),
    }),
    async pay({ provider, orderInfo, package: prepaid }) {
      if (provider === 'appleiap') return payInStore((orderInfo as { productid: string }).productid)
      if (provider === 'alipay') return payTrade(provider, new URLSearchParams(String(orderInfo)).get('out_trade_no') ?? '')
      const id = (orderInfo as { prepayid?: string } | undefined)?.prepayid ?? String(prepaid).replace('prepay_id=', '')
      return payTrade(provider, id)
    },
  }
}
