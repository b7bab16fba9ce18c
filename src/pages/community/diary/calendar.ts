import dayjs from 'dayjs'
import { computed, ref } from 'vue'

import { log, now } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import type { CommunityPost } from '@/utils/community/post'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { toNumber } from '@/utils/numbers'
import { onAppEvent } from '@/utils/page/events'
import { useLoaded } from '@/utils/page/loaded'
import { pagesLeft } from '@/utils/page/paged-list'
import { recordsOf } from '@/utils/record'

import { calendarOf, normalizeCalendarSummaries, normalizeDiaries, type DiaryEntry } from './diary'

const PAGE_SIZE = 50
const MOST_PAGES = 20

interface DiariesAnswer {
  diaries?: unknown
  pagination?: { page?: number; pages?: number }
}

const between = (start: dayjs.Dayjs, end: dayjs.Dayjs) => ({ start_date: start.toISOString(), end_date: end.toISOString() })

function tell(error: unknown) {
  log.error('加载养宠日记失败:', error)
  void showAppToast({ title: errorText(error, '加载日记失败，请重试'), type: 'error' })
}

/** The diary by months, and the entries of the chosen day. */
export function useDiaryCalendar() {
  const auth = useAuthStore()
  const today = ref(dayjs(now()))
  const selected = ref(today.value)
  const month = computed(() => selected.value.startOf('month'))

  const {
    value: summaries,
    state: monthState,
    reload: reloadMonth,
  } = useLoaded(async () => {
    const start = month.value
    const answer = await apiClient.get<{ summaries?: unknown }>('/diaries/calendar', {
      year: start.year(),
      month: start.month() + 1,
      month_key: start.format('YYYY-MM'),
      ...between(start, start.add(1, 'month')),
    })
    return normalizeCalendarSummaries(answer?.summaries)
  }, tell)

  const {
    value: diaries,
    state: dayState,
    reload: reloadDay,
  } = useLoaded(async (): Promise<CommunityPost[]> => {
    const day = selected.value.startOf('day')
    if (!summaries.value?.has(day.date())) return []
    return normalizeDiaries(await fetchDay(day), day, auth.userInfo)
  }, tell)

  async function fetchDay(day: dayjs.Dayjs): Promise<DiaryEntry[]> {
    const found: DiaryEntry[] = []
    for (let page = 1, asked = 0; asked < MOST_PAGES && page <= MOST_PAGES; asked += 1) {
      const answer = await apiClient.get<DiariesAnswer>('/diaries', { page, limit: PAGE_SIZE, ...between(day, day.add(1, 'day')) })
      found.push(...recordsOf<DiaryEntry>(answer?.diaries))
      const reported = toNumber(answer?.pagination?.page) || page
      if (!pagesLeft(answer, page)) break
      page = reported + 1
    }
    return found
  }

  /** With `clear` for another month: what was shown before doesn't belong to it. */
  async function loadMonthCalendar({ clear = false } = {}) {
    if (await reloadMonth({ clear })) await reloadDay({ clear })
  }

  function show(date: dayjs.Dayjs) {
    selected.value = date
    return loadMonthCalendar({ clear: true })
  }

  onAppEvent('auth:logged-out', () => {
    summaries.value = undefined
    diaries.value = undefined
  })

  const state = computed(() => (monthState.value === 'ready' ? dayState.value : monthState.value))

  return {
    selected,
    month,
    nextMonthBlocked: computed(() => month.value.add(1, 'month').isAfter(today.value, 'month')),
    cells: computed(() => calendarOf(month.value, today.value, summaries.value ?? new Map())),
    /** While the month is on its way, entries that still arrive belong to the former one. */
    diaries: computed(() => (state.value === 'ready' ? (diaries.value ?? []) : [])),
    state,
    loadMonthCalendar,

    async selectDay(day: number) {
      selected.value = month.value.date(day)
      if (monthState.value === 'ready') await reloadDay({ clear: true })
      // Only the month tells which days have entries. If it is on its way, the chosen day follows.
      else if (monthState.value === 'failed') await loadMonthCalendar({ clear: true })
    },
    goPrevMonth: () => show(month.value.subtract(1, 'month')),
    goNextMonth: () => show(month.value.add(1, 'month')),

    /** Of a page that stays open over midnight, this is another day than it began with. */
    showToday() {
      today.value = dayjs(now())
      return show(today.value)
    },

    remove(id: number) {
      diaries.value = diaries.value?.filter(diary => diary.id !== id)
      return loadMonthCalendar()
    },
  }
}
