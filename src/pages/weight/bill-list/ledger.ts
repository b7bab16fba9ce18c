import { computed, ref, shallowRef } from 'vue'

import { bus, log, onHide, onUnload } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { toNumber } from '@/utils/numbers'
import { usePagedList } from '@/utils/page/paged-list'
import { apiPath } from '@/utils/paths'
import { readPet } from '@/utils/pet/pets'
import { recordsOf } from '@/utils/record'

import { monthLater, today } from '../days'
import type { ExpenseOverview, ExpensePet, ExpenseRecord } from './expenses'
import { emptyMonth, groupByDay, normalizeSummary, withoutExpense } from './statistics'
import { takeTurns } from './turns'

/** How long a deleted bill can be had back, in ms. */
const UNDO_TIME = 4000
const FIRST_PAGE_SIZE = 15

/** A bill that is out of the list, while the backend still has it. */
interface Leaving {
  record: ExpenseRecord
  month: string
  staged: { undo(): void; accepted(): void }
}

export function useLedger() {
  const month = ref(today().slice(0, 7))
  const pets = shallowRef<ExpensePet[]>([])
  const answered = shallowRef(emptyMonth())
  const leaving = shallowRef<Leaving[]>([])
  /** The last one deleted, as long as it can be had back. */
  const undoable = shallowRef<Leaving>()
  const turns = takeTurns(new Promise(resolve => onUnload(resolve)))
  let pageSize = FIRST_PAGE_SIZE
  let timer: ReturnType<typeof setTimeout> | undefined

  const { items, state, ...list } = usePagedList({
    load: page => turns.read(() => apiClient.get<ExpenseOverview>('/pets/expenses/overview', { month: month.value, page, pageSize })),
    items: ({ records }) => recordsOf<ExpenseRecord>(records).map(record => ({ ...record, amount: toNumber(record.amount) })),
    onAnswer(answer) {
      pets.value = recordsOf<ExpensePet>(answer.pets).map(readPet)
      answered.value = normalizeSummary(answer.summary)
      pageSize = answer.pagination?.pageSize || pageSize
    },
    onFailure(error) {
      log.error('获取记账总览失败', error)
      void showAppToast({ title: errorText(error, '获取账单失败', ['data']), icon: 'none' })
    },
  })

  /** What the backend said of the month, without the bills that are about to leave it. */
  const summary = computed(() =>
    leaving.value.filter(one => one.month === month.value).reduce((sum, { record }) => withoutExpense(sum, record), answered.value),
  )

  /** Also for the month after a save: when that fails to load, its old sums would say that the new bill isn't there. */
  function showMonth(wanted: string) {
    commitDelete()
    if (wanted !== month.value) answered.value = emptyMonth()
    month.value = wanted
    return list.reload({ clear: true })
  }

  function stageDelete(record: ExpenseRecord) {
    commitDelete()
    const one = { record, month: month.value, staged: list.stage(record.id) }
    leaving.value = [...leaving.value, one]
    undoable.value = one
    timer = setTimeout(commitDelete, UNDO_TIME)
  }

  function undoDelete() {
    clearTimeout(timer)
    if (undoable.value) bringBack(undoable.value)
    undoable.value = undefined
  }

  function bringBack(one: Leaving) {
    one.staged.undo()
    leaving.value = leaving.value.filter(other => other !== one)
  }

  function commitDelete() {
    const one = undoable.value
    clearTimeout(timer)
    undoable.value = undefined
    if (one) void turns.change(() => deleteNow(one))
  }

  async function deleteNow(one: Leaving) {
    const { record, month: ownMonth, staged } = one
    try {
      await apiClient.delete(apiPath`/pets/${record.petId}/expenses/${record.id}`)
      if (ownMonth === month.value) answered.value = withoutExpense(answered.value, record)
      leaving.value = leaving.value.filter(other => other !== one)
      staged.accepted()
      bus.emit('expenseRecordUpdated', true)
    } catch (error) {
      log.error('删除账单失败', error)
      bringBack(one)
      void showAppToast({ title: errorText(error, '删除失败，已恢复', ['data']), icon: 'none' })
      // Without an answer nobody knows whether the backend still has it.
      if (ownMonth === month.value) void list.reload()
    }
  }

  // The way back is out of sight, and whoever has left may sign out before the time is over.
  onHide(commitDelete)

  return {
    month,
    pets,
    summary,
    days: computed(() => groupByDay(items.value)),
    state,
    load: list.reload,
    loadMore: list.loadMore,
    showMonth,
    changeMonth: (step: number) => showMonth(monthLater(month.value, step)),
    refresh(pages?: { whole: boolean }) {
      commitDelete()
      return list.refresh(pages)
    },
    undoable,
    stageDelete,
    undoDelete,
  }
}
