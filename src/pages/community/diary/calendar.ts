import dayjs from 'dayjs'
import { computed, ref } from 'vue'

import { log, now } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import type { CommunityPost } from '@/utils/community/post'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { useLoaded } from '@/utils/page/loaded'

import { calendarOf, normalizeCalendarSummaries, normalizeDiaries, type DiaryEntry } from './diary'

const PAGE_SIZE = 50
const MOST_PAGES = 20

interface DiariesAnswer {
  diaries?: DiaryEntry[]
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
  const today = dayjs(now())
  const selected = ref(today)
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
      found.push(...(answer?.diaries ?? []))
      const reported = answer?.pagination?.page || page
      if (reported >= (answer?.pagination?.pages ?? reported)) break
      page = reported + 1
    }
    return found
  }

  /** With `clear` for another month: what was shown before doesn't belong to it. */
  async function loadMonthCalendar({ clear = false } = {}) {
    const asked = month.value
    if (clear) diaries.value = undefined
    await reloadMonth({ clear })
    if (monthState.value === 'ready' && asked.isSame(month.value)) await reloadDay({ clear })
  }

  function show(date: dayjs.Dayjs) {
    selected.value = date
    return loadMonthCalendar({ clear: true })
  }

  return {
    selected,
    month,
    nextMonthBlocked: computed(() => month.value.add(1, 'month').isAfter(today, 'month')),
    cells: computed(() => calendarOf(month.value, today, summaries.value ?? new Map())),
    diaries: computed(() => diaries.value ?? []),
    state: computed(() => (monthState.value === 'ready' ? dayState.value : monthState.value)),
    loadMonthCalendar,

    selectDay(day: number) {
      selected.value = month.value.date(day)
      // Without the month nobody knows which days have entries.
      return monthState.value === 'ready' ? reloadDay({ clear: true }) : loadMonthCalendar({ clear: true })
    },
    goPrevMonth: () => show(month.value.subtract(1, 'month')),
    goNextMonth: () => show(month.value.add(1, 'month')),
    showToday: () => show(today),

    remove(id: number) {
      diaries.value = diaries.value?.filter(diary => diary.id !== id)
      return loadMonthCalendar()
    },
  }
}
