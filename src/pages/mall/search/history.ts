import { ref } from 'vue'

import { log } from '@/phone'
import { showAppModal } from '@/utils/device/feedback'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'

const KEY = 'mall_search_history'
const MOST = 10

function read(): string[] {
  const text = readStorage(KEY)
  if (typeof text !== 'string' || !text) return []
  try {
    const kept: unknown = JSON.parse(text)
    return Array.isArray(kept) ? kept.filter(one => typeof one === 'string') : []
  } catch (error) {
    log.warn('the search history could not be read', error)
    return []
  }
}

/** The last ten keywords, the newest first. */
export function useSearchHistory() {
  const searchHistory = ref(read())

  function saveSearchHistory(keyword: string) {
    searchHistory.value = [keyword, ...searchHistory.value.filter(one => one !== keyword)].slice(0, MOST)
    writeStorage(KEY, JSON.stringify(searchHistory.value))
  }

  async function clearHistory() {
    if (!(await showAppModal({ title: '提示', content: '确定要清空搜索历史吗？' })).confirm) return
    searchHistory.value = []
    removeStorage(KEY)
  }

  return { searchHistory, saveSearchHistory, clearHistory }
}
