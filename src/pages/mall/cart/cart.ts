import { computed, ref } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { toNumber } from '@/utils/numbers'
import { useLoaded } from '@/utils/page/loaded'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { recordsOf } from '@/utils/record'

import type { CartItem } from '../cart-item'
import { getItemStock, totalAmount } from './rules'

export function useCart() {
  const { value, state, reload } = useLoaded(
    async () => {
      const rows = recordsOf<CartItem>((await apiClient.get<{ cartItems?: unknown }>('/cart', {}, true))?.cartItems)
      return rows.map(row => ({ ...row, quantity: toNumber(row.quantity) }))
    },
    error => {
      log.error('the cart could not be loaded', error)
      void showAppToast({ title: '加载失败', type: 'error' })
    },
  )
  const cartItems = computed(() => value.value ?? [])

  /** Rows stay selected while they are in the cart. */
  const selectedIds = ref(new Set<number>())
  const selectedItems = computed(() => cartItems.value.filter(({ id }) => selectedIds.value.has(id)))
  const isAllSelected = computed(() => cartItems.value.length > 0 && selectedItems.value.length === cartItems.value.length)

  function toggleItemSelect({ id }: CartItem) {
    const ids = new Set(selectedIds.value)
    if (!ids.delete(id)) ids.add(id)
    selectedIds.value = ids
  }

  function toggleSelectAll() {
    selectedIds.value = new Set(isAllSelected.value ? [] : cartItems.value.map(({ id }) => id))
  }

  const { run: updateQuantity, isBusy: isUpdating } = useSubmit(
    ({ id }: CartItem, quantity: number) => apiClient.put(apiPath`/cart/${id}`, { quantity }, true),
    {
      failed: error => errorText(error, '更新失败', ['message']),
      refused: () => reload(),
      follow: (_, { id }, quantity) => (value.value = cartItems.value.map(item => (item.id === id ? { ...item, quantity } : item))),
    },
  )

  function handleUpdateQuantity(item: CartItem, quantity: number) {
    if (quantity < 1 || isUpdating(item)) return
    const stock = getItemStock(item)
    // When the row holds more than there is left, a step down leads to what there is.
    const isWayDown = quantity < item.quantity && stock > 0
    if (quantity > stock && !isWayDown) void showAppToast({ title: '库存不足', type: 'info' })
    else void updateQuantity(item, Math.min(quantity, stock))
  }

  const { run: removeItem } = useSubmit(({ id }: CartItem) => apiClient.del(apiPath`/cart/${id}`, {}, true), {
    ask: () => ({ title: '确认删除', content: '确定要删除这个商品吗？' }),
    done: '删除成功',
    failed: error => errorText(error, '删除失败', ['message']),
    refused: () => reload(),
    follow: (_, { id }) => (value.value = cartItems.value.filter(item => item.id !== id)),
  })

  return {
    cartItems,
    state,
    loadCartItems: reload,
    selectedItems,
    isSelected: ({ id }: CartItem) => selectedIds.value.has(id),
    isAllSelected,
    total: computed(() => totalAmount(selectedItems.value)),
    toggleItemSelect,
    toggleSelectAll,
    isUpdating,
    handleUpdateQuantity,
    removeItem,
  }
}
