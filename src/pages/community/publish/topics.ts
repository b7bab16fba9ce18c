import { computed, ref } from 'vue'

import { log } from '@/phone'
import { useCommunityStore } from '@/stores/community'
import { normalizeTopicKey, normalizeTopicName, type CommunityTopic } from '@/utils/community/topic'
import { showAppToast } from '@/utils/device/feedback'
import { fieldsOf } from '@/utils/record'

import { useTopicSuggestions } from '../post-form/topic-suggestions'

export const MOST_TOPICS = 3

/** The names in a list of names or records, each once. */
export function normalizeTopicList(list: unknown): string[] {
  const names = new Map<string, string>()
  for (const topic of Array.isArray(list) ? list : []) {
    const { name, label, topic_name } = fieldsOf(topic)
    const text = normalizeTopicName(typeof topic === 'string' ? topic : name || label || topic_name)
    const key = normalizeTopicKey(text)
    if (key && !names.has(key)) names.set(key, text)
  }
  return [...names.values()].slice(0, MOST_TOPICS)
}

/** The topics of a post, and those that are offered for it. */
export function useTopics() {
  const store = useCommunityStore()
  const topics = ref<string[]>([])
  const topicInput = ref('')
  const suggestions = useTopicSuggestions()
  const topicOptions = computed((): CommunityTopic[] =>
    suggestions.keyword.value ? suggestions.topicSuggestions.value : store.hotTopicOptions,
  )

  const topicsState = computed(() => {
    if (suggestions.keyword.value ? suggestions.searching.value : store.hotTopicsLoading) return 'loading'
    return store.hotTopicsError && !suggestions.keyword.value ? 'failed' : 'ready'
  })

  const isTopicSelected = (name: string) => topics.value.some(topic => normalizeTopicKey(topic) === normalizeTopicKey(name))

  function addTopic(given: string) {
    const name = normalizeTopicName(given)
    if (!normalizeTopicKey(name)) return
    if (isTopicSelected(name)) return void showAppToast({ title: '话题已添加', type: 'success' })
    if (topics.value.length >= MOST_TOPICS) return void showAppToast({ title: `最多添加 ${MOST_TOPICS} 个话题`, type: 'warning' })
    topics.value = [...topics.value, name]
  }

  const removeTopic = (name: string) => (topics.value = topics.value.filter(topic => normalizeTopicKey(topic) !== normalizeTopicKey(name)))

  const searchFor = (text: string) => suggestions.search(text.trim())
  function clearInput() {
    topicInput.value = ''
    searchFor('')
  }

  return {
    topics,
    topicInput,
    topicOptions,
    topicsState,
    isTopicSelected,
    removeTopic,
    toggleTopic: (name: string) => (isTopicSelected(name) ? removeTopic(name) : addTopic(name)),
    handleTopicInputChange: () => searchFor(topicInput.value),
    addCustomTopic() {
      addTopic(topicInput.value)
      clearInput()
    },
    clearInput,
    ensureHotTopics: () => store.ensureHotTopics(false, 10).catch((error: unknown) => log.error('加载热门话题失败:', error)),
  }
}
