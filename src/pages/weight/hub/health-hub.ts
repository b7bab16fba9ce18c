import { ref, shallowRef } from 'vue'

import { log, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { latestRun } from '@/utils/latest'
import { onAppEvent, onBackOnline } from '@/utils/page/events'
import { apiPath } from '@/utils/paths'
import { fieldsOf, recordsOf } from '@/utils/record'

import type { DietList } from '../diet/diets'
import { emptySummary, readSummary, type WeightList } from '../history/records'
import type { MealPlanList } from '../meal-plan/plans'
import { usePagePet } from '../page-pet'
import type { RecordReminder } from '../schedule/reminders'
import type { PetHealthRecords } from '../vaccine/records'
import {
  readDietSummary,
  readExpenseSummary,
  readHealthOverview,
  readMealPlanSummary,
  readReminderStats,
  type ExpenseSummary,
} from './summaries'

/** What one card shows. A quiet load leaves the old values until the new ones are there, also when it fails. */
function useCard<Value>(empty: Value, load: (petId: number) => Promise<Value>, failed: string) {
  const value = shallowRef(empty)
  const loading = ref(true)
  const runs = latestRun()

  return {
    value,
    loading,
    async load(petId: number) {
      const isLatest = runs.begin()
      try {
        const loaded = await load(petId)
        if (isLatest()) value.value = loaded
      } catch (error) {
        log.error(failed, error)
      }
      if (isLatest()) loading.value = false
    },
    clear() {
      runs.cancel()
      value.value = empty
      loading.value = false
    },
  }
}

export function useHealthHub() {
  const auth = useAuthStore()
  const page = usePage()
  const pagePet = usePagePet({ prefers: 'app', keepsPet: true, changed: () => load() })
  const { petId } = pagePet
  const chains = latestRun()

  const cards = {
    weight: useCard(
      emptySummary(),
      async id => {
        const { summary } = await apiClient.get<WeightList>(apiPath`/pets/${id}/weights`, { pageSize: 10 })
        return readSummary(emptySummary(), summary)
      },
      '获取体重摘要失败',
    ),
    diet: useCard(
      readDietSummary({}),
      async id => readDietSummary(await apiClient.get<DietList>(apiPath`/pets/${id}/diets`, { page: 1, pageSize: 5 })),
      '获取饮食摘要失败',
    ),
    expenses: useCard(
      readExpenseSummary(),
      async id =>
        readExpenseSummary((await apiClient.get<{ summary?: ExpenseSummary }>(apiPath`/pets/${id}/expenses`, { pageSize: 5 })).summary),
      '获取账单摘要失败',
    ),
    mealPlans: useCard(
      readMealPlanSummary({}),
      async id => readMealPlanSummary(await apiClient.get<MealPlanList>(apiPath`/pets/${id}/meal-plans`, { page: 1, pageSize: 2 })),
      '获取餐谱摘要失败',
    ),
    health: useCard(
      readHealthOverview(),
      async id => readHealthOverview((await apiClient.get<PetHealthRecords>(apiPath`/pets/${id}/health-records`)).overview),
      '获取健康管理概览失败',
    ),
  }
  const reminders = useCard(
    readReminderStats([]),
    async () => readReminderStats(recordsOf<RecordReminder>(fieldsOf(await apiClient.get('/record-reminders')).list)),
    '获取记录提醒概览失败',
  )
  const perPet = Object.values(cards)
  /** Whose values the cards hold; at first nobody's. */
  let loadedFor: number | undefined | null = null

  /** The pet's cards one after the other. For another pet they say that they load, and nothing of the one before stays. */
  async function load() {
    const isLatest = chains.begin()
    if (petId.value !== loadedFor) {
      loadedFor = petId.value
      for (const card of perPet) {
        card.clear()
        card.loading.value = loadedFor !== undefined
      }
    }
    for (const card of perPet) {
      if (!isLatest() || !petId.value) return
      await card.load(petId.value)
    }
  }

  async function loadReminders() {
    if (auth.userInfo) await reminders.load(0)
    else reminders.clear()
  }

  async function show() {
    await pagePet.fetchPets()
    await Promise.all([load(), loadReminders()])
  }

  const reload = (card: { load(id: number): Promise<void> }) => (payload: unknown) =>
    petId.value && pagePet.concerns(payload) && card.load(petId.value)

  onAppEvent('weightRecordUpdated', reload(cards.weight))
  onAppEvent('dietRecordUpdated', reload(cards.diet))
  onAppEvent('mealPlanUpdated', reload(cards.mealPlans))
  onAppEvent('expenseRecordUpdated', reload(cards.expenses))
  onAppEvent('petHealthRecordUpdated', reload(cards.health))
  onAppEvent('recordReminderUpdated', loadReminders)
  onBackOnline(() => page.shown && show())

  return { ...pagePet, cards, reminders, show }
}
