import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { hideAppLoading, showAppLoading, showAppToast } from '@/utils/device/feedback'
import { apiPath } from '@/utils/paths'
import type { NewBreed, PetTypeOption } from '@/utils/pet/types'

export interface BreedCheckResult {
  decision?: string
  breed?: Partial<NewBreed>
  message?: string
  normalizedName?: string
}

/** The service matches a breed that the list lacks, or adds it. Nothing when it knows none; who still waits is told either way. */
export async function requestBreedAiCheck(
  typeId: PetTypeOption['id'],
  typed: string,
  isWaiting: () => boolean,
): Promise<NewBreed | undefined> {
  // The mask keeps the type from being changed before the answer is there.
  void showAppLoading({ title: '智能匹配中...', mask: true })
  try {
    const path = apiPath`/pets/types/${typeId}/breeds/ai-check`
    const { breed, decision, message, normalizedName } = await apiClient.post<BreedCheckResult>(path, { name: typed })
    if (!isWaiting()) return undefined
    if (!breed || decision === 'reject') {
      void showAppToast({ title: message || '未找到该品种', type: 'warning' })
      return undefined
    }
    void showAppToast({ title: message || (decision === 'created' ? '已新增并选择该品种' : '已为你匹配现有品种'), type: 'warning' })
    return { ...breed, name: breed.name?.trim() || normalizedName || typed }
  } catch (error) {
    log.error('智能添加品种失败:', error)
    if (isWaiting()) void showAppToast({ title: '智能识别失败，请稍后重试', type: 'error' })
    return undefined
  } finally {
    void hideAppLoading()
  }
}
