import { onBeforeUnmount, ref, shallowRef } from 'vue'

import { log } from '@/phone'
import { useCommunityStore } from '@/stores/community'
import type { CommunityTopic } from '@/utils/community/topic'
import { latestRun } from '@/utils/latest'

const PAUSE = 160
const MOST = 12

/** Topics for what is being typed, once the writer pauses. */
export function useTopicSuggestions() {
  const store = useCommunityStore()
  const keyword = ref('')
  const topicSuggestions = shallowRef<CommunityTopic[]>([])
  const searching = ref(false)
  const runs = latestRun()
  let timer: ReturnType<typeof setTimeout> | undefined

  function search(text: string) {
    if (text && text === keyword.value) return
    const isLatest = runs.begin()
    clearTimeout(timer)
    keyword.value = text
    searching.value = text !== ''
    if (!text) return void (topicSuggestions.value = [])
    timer = setTimeout(async () => {
      const found = await store.searchTopics(text, MOST).catch((error: unknown): CommunityTopic[] => {
        log.error('加载话题建议失败:', error)
        return []
      })
      if (!isLatest()) return
      topicSuggestions.value = found
      searching.value = false
    }, PAUSE)
  }
  onBeforeUnmount(() => clearTimeout(timer))

  return { keyword, topicSuggestions, searching, search }
}

export function formatTopicMeta({ recent_post_count, post_count }: CommunityTopic): string {
  const count = Number(recent_post_count) || Number(post_count) || 0
  return count > 0 ? `${count} 条分享` : '推荐话题'
}
