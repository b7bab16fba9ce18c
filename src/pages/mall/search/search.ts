import { computed, ref } from 'vue'

import { log, onUnload } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { toNumber } from '@/utils/numbers'
import { usePagedList } from '@/utils/page/paged-list'
import { isRecord } from '@/utils/record'
import { trackEvent } from '@/utils/tracker'

import type { Product } from '../product'

export type Sort = 'default' | 'price_asc' | 'price_desc'

interface Answer {
  products?: Product[]
  pagination?: { total?: number; pages?: number }
  total?: number
  hasMore?: boolean
}

const PAGE_SIZE = 20
const TYPING_DELAY = 800
const BOTTOM_DELAY = 300

export function useProductSearch(onFound: (keyword: string) => void) {
  const searchKeyword = ref('')
  const sortType = ref<Sort>('default')
  const totalCount = ref(0)
  /** A search follows the typing, or is on its way for it. */
  const typing = ref(false)

  let searchTimer: ReturnType<typeof setTimeout> | undefined
  let loadMoreTimer: ReturnType<typeof setTimeout> | undefined
  let failed = false
  /** What the results are for; more may have been typed since. */
  let asked = ''

  const {
    items: searchResults,
    state,
    ...list
  } = usePagedList({
    load: async (page): Promise<Answer> =>
      asked ? apiClient.get('/products/search', { keyword: asked, page, limit: PAGE_SIZE, sort: sortType.value }) : {},
    items: answer => answer.products,
    hasMore: ({ pagination, hasMore }, page) => (isRecord(pagination) ? page < toNumber(pagination.pages) : hasMore === true),
    onAnswer: ({ pagination, total }) => (totalCount.value = toNumber(isRecord(pagination) ? pagination.total : total)),
    onFailure(error) {
      failed = true
      log.error('a product search failed', error)
    },
  })

  function cancelTyping() {
    clearTimeout(searchTimer)
    typing.value = false
  }

  /** True when it worked; else the user is told in these words, if any. */
  async function searchFromStart(failure = ''): Promise<boolean> {
    failed = false
    asked = searchKeyword.value.trim()
    await list.reload({ clear: true })
    if (failed && failure) void showAppToast({ title: failure, type: 'error' })
    return !failed
  }

  function clearSearch() {
    cancelTyping()
    searchKeyword.value = ''
    asked = ''
    // Also what is still on its way no longer belongs to anything.
    void list.reload({ clear: true })
  }

  function onInput(text: string) {
    cancelTyping()
    if (!text.trim()) return clearSearch()
    searchKeyword.value = text
    typing.value = true
    searchTimer = setTimeout(async () => {
      await searchFromStart()
      if (searchKeyword.value === text) typing.value = false
    }, TYPING_DELAY)
  }

  async function onSearch(text = searchKeyword.value) {
    const keyword = text.trim()
    if (!keyword) return void showAppToast({ title: '请输入搜索关键词', type: 'warning' })
    cancelTyping()
    searchKeyword.value = text
    trackEvent('search_submit', { scene: 'mall', keyword: keyword.slice(0, 40) })
    if (await searchFromStart('搜索失败')) onFound(keyword)
  }

  function changeSort(sort: Sort) {
    if (sort === sortType.value) return
    cancelTyping()
    sortType.value = sort
    if (searchKeyword.value.trim()) void searchFromStart('排序失败')
  }

  function reachBottom() {
    clearTimeout(loadMoreTimer)
    loadMoreTimer = setTimeout(list.loadMore, BOTTOM_DELAY)
  }

  onUnload(() => {
    cancelTyping()
    clearTimeout(loadMoreTimer)
  })

  return {
    searchKeyword,
    sortType,
    totalCount,
    typing: computed(() => typing.value),
    searchResults,
    state,
    onInput,
    onSearch,
    clearSearch,
    changeSort,
    reachBottom,
    loadMore: list.loadMore,
  }
}
