import { computed, onBeforeUnmount, ref, watch } from 'vue'

import { apiClient } from '@/utils/api/client'
import { usePostFeed, type PostsAnswer } from '@/utils/community/post-feed'
import { useSearchHistory } from '@/utils/device/search-history'
import { trackEvent } from '@/utils/tracker'

import { collapseSearchText } from './keywords'

const PAUSE = 400
const PAGE_SIZE = 10
const TRACKED = 40
/** Of the searches that are remembered. */
const SHOWN = 8

/** Searches while somebody types, and at once when a search is confirmed. */
export function useCommunitySearch() {
  const searchKeyword = ref('')
  const typed = computed(() => collapseSearchText(searchKeyword.value))
  /** What the posts on the screen belong to; nothing before the first search. */
  const searched = ref('')
  const { searchHistory, saveSearchHistory, clearHistory } = useSearchHistory('community_search_history', '加载社区搜索历史失败:')
  let timer: ReturnType<typeof setTimeout> | undefined

  const failure = { text: '搜索失败，请稍后重试' }
  const feed = usePostFeed({ load: loadPage, firstFailure: failure, nextFailure: failure })

  async function loadPage(page: number): Promise<PostsAnswer> {
    const keyword = searched.value
    if (!keyword) return {}
    return apiClient.get<PostsAnswer>('/community/posts', { page, limit: PAGE_SIZE, keyword }).catch((error: unknown) => {
      // Nobody waits any more for a search that was left.
      if (keyword !== searched.value) return {}
      throw error
    })
  }

  function runSearch(keyword: string) {
    clearTimeout(timer)
    searched.value = keyword
    if (keyword) void feed.reload({ clear: true })
  }

  watch(typed, keyword => {
    clearTimeout(timer)
    if (!keyword) runSearch('')
    else if (keyword !== searched.value) timer = setTimeout(() => runSearch(keyword), PAUSE)
  })
  onBeforeUnmount(() => clearTimeout(timer))

  /** A search that the user asked for is remembered. */
  function searchByKeyword(text: string) {
    const keyword = collapseSearchText(text)
    searchKeyword.value = keyword
    runSearch(keyword)
    if (!keyword) return
    saveSearchHistory(keyword)
    trackEvent('search_submit', { scene: 'community', keyword: keyword.slice(0, TRACKED) })
  }

  return {
    searchKeyword,
    searched,
    feed,
    searchHistory: computed(() => searchHistory.value.slice(0, SHOWN)),
    clearHistory,
    searchByKeyword,
    handleCancel: () => (searchKeyword.value = ''),
    /** For a page that opens with a search. */
    begin(text: string) {
      searchKeyword.value = text
      runSearch(collapseSearchText(text))
    },
    /** "searching", "results" … or "idle" while nothing is searched for. */
    searchState: computed(() => {
      if (!searched.value) return 'idle'
      const state = feed.state.value
      if (state === 'loading') return 'searching'
      return state === 'empty' ? 'empty' : 'results'
    }),
  }
}
