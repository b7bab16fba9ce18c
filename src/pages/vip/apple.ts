import { leaveForWeb, phone, type OpenPage } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { writeStorage } from '@/utils/device/storage'
import { receiptKey, sendOpenReceipt } from '@/utils/mall/apple-receipt'
import { requestPayment } from '@/utils/mall/pay-providers'
import type { Fields } from '@/utils/record'
import { firstText } from '@/utils/text'

const unavailable = () => new Error('APPLE_IAP_UNAVAILABLE')

async function findAppleChannel() {
  const channel = (await phone.payment?.channels?.())?.find(({ id }) => id === 'appleiap')
  if (!channel) throw unavailable()
  return channel
}

/** Looked up once a run, also when that fails. */
let appleChannel: ReturnType<typeof findAppleChannel> | undefined
const knownProducts = new Set<string>()

async function requestAppleProducts(ids: string[]) {
  const wanted = ids.filter(id => id && !knownProducts.has(id))
  if (!wanted.length) return
  const channel = await (appleChannel ??= findAppleChannel())
  if (!channel.requestProducts) return
  await channel.requestProducts(wanted)
  for (const id of wanted) knownProducts.add(id)
}

async function requestApplePayment(page: OpenPage | undefined, productid: string) {
  const providers = await phone.payment?.providers()
  if (!providers?.includes('appleiap')) throw unavailable()
  await requestAppleProducts([productid])
  return requestPayment(page, 'appleiap', { orderInfo: { productid } })
}

const transactionOf = (paid: Fields) => ({
  transactionId: firstText(paid.transactionIdentifier, paid.transactionId, paid.transaction_id),
  originalTransactionId: firstText(paid.originalTransactionIdentifier, paid.original_transaction_id),
  signedTransactionInfo: firstText(paid.signedTransactionInfo, paid.jwsRepresentation, paid.transactionJws),
  receiptData: firstText(paid.transactionReceipt, paid.receiptData, paid.receipt),
})

export async function buyFromApple(page: OpenPage | undefined, planKey: string): Promise<string> {
  const key = receiptKey()
  const order = await apiClient.post<{ orderNo?: string; productId?: string } | undefined>('/vip/orders/apple', { planKey })
  if (!order?.orderNo || !order.productId) throw new Error('APPLE_ORDER_CREATE_FAILED')
  const receipt = { orderNo: order.orderNo, ...transactionOf(await requestApplePayment(page, order.productId)) }
  // Paid: kept until the backend has accepted or refused it, whatever becomes of the app.
  writeStorage(key, { receipt })
  await sendOpenReceipt()
  return order.orderNo
}

const SUBSCRIPTIONS = 'apps.apple.com/account/subscriptions'

export async function openAppStoreSubscriptions() {
  if (phone.runtime) await phone.runtime.openUrl(`itms-apps://${SUBSCRIPTIONS}`)
  else leaveForWeb(`https://${SUBSCRIPTIONS}`)
}
