import { ref } from 'vue'

import { attempt } from '@/utils/attempt'
import { trimmed } from '@/utils/text'

import { readStorage, removeStorage, writeStorage } from './storage'

const KEPT = 10

/** What was searched for on this phone, newest first. */
export function useSearchHistory(key: string, failed: string) {
  const stored = readStorage(key)
  const list = typeof stored === 'string' && attempt(failed, () => JSON.parse(stored) as unknown)
  const searchHistory = ref(Array.isArray(list) ? list.map(trimmed).filter(Boolean).slice(0, KEPT) : [])

  return {
    searchHistory,

    saveSearchHistory(keyword: string) {
      searchHistory.value = [keyword, ...searchHistory.value.filter(one => one !== keyword)].slice(0, KEPT)
      writeStorage(key, JSON.stringify(searchHistory.value))
    },

    clearHistory() {
      searchHistory.value = []
      removeStorage(key)
    },
  }
}
