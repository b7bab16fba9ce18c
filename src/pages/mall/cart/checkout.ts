import { log, navigateTo, now } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { removeStorage, writeStorage } from '@/utils/device/storage'
import { withQuery } from '@/utils/paths'

import { ORDER_DRAFT_PREFIX, type CartItem } from '../cart-item'
import { draftOf } from './rules'

const hexDigits = (count: number) => Array.from(crypto.getRandomValues(new Uint8Array(count)), byte => (byte % 16).toString(16)).join('')

let leaving = false

/** Hands the rows to the order page, in the storage and over the channel. Further taps count for nothing until it has opened. */
export async function checkout(items: CartItem[]) {
  if (leaving) return
  if (!items.length) return void showAppToast({ title: '请选择商品', type: 'warning' })
  leaving = true
  const draft = draftOf(items)
  const key = `${ORDER_DRAFT_PREFIX}${now()}_${hexDigits(6)}`
  writeStorage(key, draft)
  try {
    const channel = await navigateTo(withQuery('/pages/mall/order-confirm', { draft_key: key }))
    channel.emit('mallOrderData', draft)
  } catch (error) {
    log.error('the order page did not open', error)
    removeStorage(key)
  } finally {
    leaving = false
  }
}
