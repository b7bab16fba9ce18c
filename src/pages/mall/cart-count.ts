import { ref } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { latestRun } from '@/utils/latest'

/** How many pieces lie in the cart; a guest has none. Where they can't be counted, the last number stays. */
export function useCartCount() {
  const cartCount = ref(0)
  const runs = latestRun()

  async function getCartCount() {
    const isLatest = runs.begin()
    if (!useAuthStore().userInfo) return void (cartCount.value = 0)
    try {
      const answer = await apiClient.get<{ count?: unknown }>('/cart/count', {}, false, { silentError: true })
      if (isLatest() && typeof answer?.count === 'number') cartCount.value = answer.count
    } catch (error) {
      log.warn('the cart could not be counted', error)
    }
  }
  return { cartCount, getCartCount }
}
