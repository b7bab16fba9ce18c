import { ref } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

export function useFavorite(productId: () => string) {
  const isFavorite = ref(false)
  const checks = latestRun()

  async function checkFavoriteStatus() {
    const isLatest = checks.begin()
    if (!useAuthStore().userInfo) return void (isFavorite.value = false)
    try {
      const answer = await apiClient.get<{ is_favorite?: unknown }>(apiPath`/product-favorites/check/${productId()}`, {}, true)
      if (isLatest() && typeof answer?.is_favorite === 'boolean') isFavorite.value = answer.is_favorite
    } catch (error) {
      log.warn('whether a product is a favourite is not known', error)
      if (isLatest()) isFavorite.value = false
    }
  }

  const { run } = useSubmit(
    async () => {
      const wanted = !isFavorite.value
      checks.cancel()
      if (wanted) await apiClient.post('/product-favorites', { product_id: productId() }, true)
      else await apiClient.del(apiPath`/product-favorites/${productId()}`, {}, true)
      isFavorite.value = wanted
      return wanted
    },
    {
      done: wanted => (wanted ? '已添加到收藏' : '已取消收藏'),
      failed: error => errorText(error, '操作失败', ['message']),
    },
  )

  function toggleFavorite() {
    if (useAuthStore().userInfo) void run()
    else void showAppToast({ title: '请先登录', type: 'warning' })
  }

  return { isFavorite, checkFavoriteStatus, toggleFavorite }
}
