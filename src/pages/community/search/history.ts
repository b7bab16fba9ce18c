import { computed, ref } from 'vue'

import { attempt } from '@/utils/attempt'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'

import { collapseSearchText } from './keywords'

const KEY = 'community_search_history'
const KEPT = 10
const SHOWN = 8

function loadSearchHistory(): string[] {
  const stored = readStorage(KEY)
  const list = typeof stored === 'string' && attempt('加载社区搜索历史失败:', () => JSON.parse(stored) as unknown)
  return Array.isArray(list) ? list.map(collapseSearchText).filter(Boolean).slice(0, KEPT) : []
}

/** What was searched for on this phone, newest first. */
export function useSearchHistory() {
  const history = ref(loadSearchHistory())

  return {
    searchHistory: computed(() => history.value.slice(0, SHOWN)),

    saveSearchHistory(keyword: string) {
      history.value = [keyword, ...history.value.filter(one => one !== keyword)].slice(0, KEPT)
      writeStorage(KEY, JSON.stringify(history.value))
    },

    clearHistory() {
      history.value = []
      removeStorage(KEY)
    },
  }
}
