import { log } from '@/phone'
import { readStorage, removeStorage } from '@/utils/device/storage'
import { safeDecode } from '@/utils/paths'
import { fieldsOf, isRecord } from '@/utils/record'

import { ORDER_DRAFT_PREFIX, type OrderDraftItem } from '../cart-item'

/** An item with the line of the cart that it came from, so that what isn't ordered stays there. */
export interface DraftLine {
  item: OrderDraftItem
  cartId?: number
}

export function normalizeOrderData(data: unknown): DraftLine[] | undefined {
  const { items, cart_ids: cartIds } = fieldsOf(data)
  if (!Array.isArray(items)) return undefined
  const lines = items
    .map((item: unknown, index) => ({
      item: fieldsOf(item) as unknown as OrderDraftItem,
      cartId: (Array.isArray(cartIds) ? cartIds : [])[index],
    }))
    .filter(({ item }) => item.product_id && Number(item.quantity) > 0)
  return lines.length ? lines : undefined
}

function fromData(text: string): DraftLine[] | undefined {
  try {
    return normalizeOrderData(JSON.parse(text))
  } catch (error) {
    log.warn('an order draft could not be read', error)
    return undefined
  }
}

/** The entry serves once. The address names it, so nothing but a draft is ever read or removed. */
function fromStorage(key: string): DraftLine[] | undefined {
  if (!key.startsWith(ORDER_DRAFT_PREFIX)) return undefined
  const draft = readStorage(key)
  removeStorage(key)
  return isRecord(draft) ? normalizeOrderData(draft) : undefined
}

export const draftFromQuery = ({ data, draft_key }: Record<string, string | undefined>) =>
  (data ? fromData(safeDecode(data)) : undefined) ?? fromStorage(safeDecode(draft_key))
