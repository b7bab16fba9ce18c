import { computed, ref, shallowRef } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { keptFresh } from '@/utils/fresh'
import { latestRun } from '@/utils/latest'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { recordsOf } from '@/utils/record'

import { addDays, formatDateKey, monthLater, parseDateKey, today } from '../days'
import { calendarCells, tasksOn } from './calendar'
import { normalizeReminder, type RecordReminder } from './reminders'

/** The first and the last day of a month. */
function spanOf(month: string) {
  const dateFrom = `${month}-01`
  return { dateFrom, dateTo: formatDateKey(addDays(parseDateKey(`${monthLater(month, 1)}-01`)!, -1)) }
}

/** The user's items of one month, and the day that is looked at. */
export function useScheduleMonth() {
  const month = ref(today().slice(0, 7))
  const selectedDate = ref(today())
  const reminders = shallowRef<RecordReminder[]>([])
  const loading = ref(false)
  /** The month that shows couldn't be read: an empty grid says nothing. */
  const failed = ref(false)
  const runs = latestRun()
  let running = false

  async function load({ silent = false } = {}) {
    const isLatest = runs.begin()
    running = true
    if (!silent) loading.value = true
    try {
      const answer = await apiClient.get<{ list?: unknown }>('/record-reminders', { page: 1, pageSize: 200, ...spanOf(month.value) })
      if (!isLatest()) return
      reminders.value = recordsOf(answer.list).map(normalizeReminder)
      failed.value = false
    } catch (error) {
      if (!isLatest()) return
      failed.value = true
      log.error('获取日程失败', error)
      void showAppToast({ title: '获取日程失败', type: 'error' })
    }
    running = false
    loading.value = false
  }

  /** An answer that is on its way may not know of the change yet. */
  function change(changed: RecordReminder[]) {
    reminders.value = changed
    if (running) void load({ silent: true })
  }

  function put(item: RecordReminder) {
    const known = reminders.value.some(({ id }) => id === item.id)
    change(known ? reminders.value.map(one => (one.id === item.id ? item : one)) : [...reminders.value, item])
  }

  const { run: complete, busy: completing } = useSubmit<[RecordReminder], RecordReminder>(
    async ({ id, isCompleted }) =>
      normalizeReminder(await apiClient.patch(apiPath`/record-reminders/${id}/completion`, { isCompleted: !isCompleted })),
    { done: ({ isCompleted }) => (isCompleted ? '完成啦，辛苦了！' : ''), logged: '更新日程失败', follow: put },
  )

  const cells = keptFresh(() => calendarCells(month.value, reminders.value, today()))

  return {
    month,
    selectedDate,
    loading,
    failed,
    load,
    put,
    remove: (id: number) => change(reminders.value.filter(item => item.id !== id)),
    cells,
    tasks: computed(() => tasksOn(reminders.value, selectedDate.value)),
    /** One for each day on which an item falls. */
    counts: computed(() => {
      const all = cells.value.flatMap(cell => cell?.tasks ?? [])
      return { all: all.length, done: all.filter(({ isCompleted }) => isCompleted).length }
    }),
    find: (id: number | undefined) => reminders.value.find(item => item.id === id),
    toggle: (item: RecordReminder) => void (completing.value || complete(item)),
    showMonth(wanted: string, options?: { silent: boolean }) {
      if (wanted === month.value && options?.silent) return
      month.value = wanted
      void load(options)
    },
  }
}
export type ScheduleMonth = ReturnType<typeof useScheduleMonth>
