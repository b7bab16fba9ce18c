import { computed, ref, shallowRef } from 'vue'

import { bus, log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { numberOf } from '@/utils/numbers'
import { usePagedList } from '@/utils/page/paged-list'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

import { usePagePet } from '../page-pet'
import type { MealPlan, MealPlanList } from './plans'

const ALL = 'all'
const PAGE_SIZE = 10

interface Summary {
  totalPlans: number
  featuredGoal?: string
  featuredMealTime?: string
  latestUpdatedAt?: string
}

export function useMealPlans(givenPet: number) {
  const auth = useAuthStore()
  const pagePet = usePagePet({ petId: givenPet, prefers: 'page', keepsPet: true, changed: () => void showAnew() })
  const { petId } = pagePet
  /** Of the pet whose plans are shown; nothing until they are there. */
  const summary = shallowRef<Summary>()
  const mealTime = ref(ALL)
  const keyword = ref('')
  let pageSize = PAGE_SIZE

  const {
    items: plans,
    state,
    ...list
  } = usePagedList({
    query() {
      const wanted = keyword.value.trim()
      return { ...(mealTime.value !== ALL && { mealTime: mealTime.value }), ...(wanted && { keyword: wanted }) }
    },
    async load(page, query): Promise<MealPlanList> {
      const owner = auth.userInfo ? pagePet.listedPet() : undefined
      return owner === undefined ? {} : apiClient.get<MealPlanList>(apiPath`/pets/${owner}/meal-plans`, { page, pageSize, ...query })
    },
    items: answer => answer.records,
    onAnswer({ records = [], pagination, summary: answered = {} }) {
      pageSize = pagination?.pageSize || pageSize
      summary.value = {
        totalPlans: numberOf(answered.totalPlans) ?? (numberOf(pagination?.total) || records.length),
        featuredGoal: answered.featuredGoal,
        featuredMealTime: answered.featuredMealTime,
        latestUpdatedAt: answered.latestUpdatedAt || records[0]?.updatedAt,
      }
    },
    onFailure: error => log.error('获取餐谱失败', error),
  })

  /** For another pet. */
  function showAnew() {
    summary.value = undefined
    return list.reload({ clear: true })
  }

  async function show({ whole = false } = {}) {
    const before = petId.value
    await pagePet.fetchPets()
    await (petId.value === before ? list.refresh({ whole }) : showAnew())
  }

  const { run: remove, isBusy: isDeleting } = useSubmit(
    ({ id }: MealPlan, owner: number) => apiClient.delete(apiPath`/pets/${owner}/meal-plans/${id}`, {}, true),
    {
      single: true,
      ask: () => ({
        title: '删除餐谱',
        content: '删除后不可恢复，确定要删除吗？',
        confirmText: '删除',
        confirmColor: '#ff4d4f',
      }),
      done: '已删除',
      failed: '删除失败，请稍后再试',
      logged: '删除餐谱失败',
      refused: () => show({ whole: true }),
      follow(_, plan, owner) {
        list.remove(plan.id)
        bus.emit('mealPlanUpdated', { petId: owner })
      },
    },
  )

  return {
    ...pagePet,
    isGuest: computed(() => !auth.userInfo),
    summary,
    plans,
    state,
    mealTime,
    keyword,
    show,
    refresh: list.refresh,
    search: () => void list.reload(),
    loadMore: list.loadMore,
    chooseTime(value: string) {
      if (value === mealTime.value) return
      mealTime.value = value
      void list.reload({ clear: true })
    },
    deletePlan(plan: MealPlan) {
      if (petId.value === undefined) return void showAppToast({ title: '请先选择宠物', type: 'warning' })
      void remove(plan, petId.value)
    },
    isDeleting,
  }
}
