import { onMounted, onUnmounted, ref, shallowRef } from 'vue'

import { bus, log, preloadPictures } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { latestRun } from '@/utils/latest'

import { readQuickActions, type QuickAction } from './quick-actions'

const REFRESHING = ['quick-actions:refresh', 'auth:logged-in', 'auth:logged-out']

/** One list for the bars of all tab pages. */
const actions = shallowRef<QuickAction[]>([])
const loading = ref(false)
let bars = 0
const runs = latestRun()

/** Only the latest answer counts: an earlier one may be about whoever was signed in before. */
async function loadQuickActions() {
  const isLatest = runs.begin()
  loading.value = true
  const loaded = await apiClient.get<{ actions?: unknown }>('/quick-actions').then(
    answer => readQuickActions(answer?.actions),
    (error: unknown) => {
      log.error('加载快捷功能配置失败', error)
      return []
    },
  )
  if (!isLatest()) return
  preloadPictures(...loaded.map(({ icon }) => icon))
  actions.value = loaded
  loading.value = false
}

export function useQuickActionList() {
  onMounted(() => {
    bars += 1
    if (bars === 1) for (const event of REFRESHING) bus.on(event, loadQuickActions)
    void loadQuickActions()
  })
  onUnmounted(() => {
    bars -= 1
    if (bars === 0) for (const event of REFRESHING) bus.off(event, loadQuickActions)
  })
  return { actions, loading, loadQuickActions }
}
