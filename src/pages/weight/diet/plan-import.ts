import { ref } from 'vue'

import { log, navigateTo } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { usePagedList } from '@/utils/page/paged-list'
import { mayAct } from '@/utils/page/sign-in'
import { apiPath, withQuery } from '@/utils/paths'

import type { MealPlan, MealPlanList } from '../meal-plan/plans'
import { MOST_INGREDIENTS } from './cache'

const PAGE_SIZE = 10

const warn = (title: string) => void showAppToast({ title, type: 'warning' })

/** The sheet that fills a record from one of the pet's meal plans. */
export function usePlanImport(petId: () => number | undefined, take: (ingredients: unknown[]) => void) {
  const visible = ref(false)
  /** The plans are read when the sheet opens, and again once they may have changed. */
  let known = false

  const {
    items: plans,
    state,
    ...list
  } = usePagedList({
    async load(page): Promise<MealPlanList> {
      const id = petId()
      return id === undefined ? {} : apiClient.get<MealPlanList>(apiPath`/pets/${id}/meal-plans`, { page, pageSize: PAGE_SIZE })
    },
    items: answer => answer.records,
    hasMore: ({ records = [], pagination }, page) => (pagination?.totalPages ? page < pagination.totalPages : records.length === PAGE_SIZE),
    onFailure: error => log.error('获取餐谱列表失败', error),
  })

  function open() {
    if (petId() === undefined) return warn('请选择宠物后再导入')
    visible.value = true
    if (!known || state.value === 'failed') void list.reload({ clear: true })
    known = true
  }

  function importPlan({ ingredients }: MealPlan) {
    if (!Array.isArray(ingredients) || !ingredients.length) return warn('该餐谱暂未配置食材')
    const usable = ingredients.filter(({ name }) => String(name ?? '').trim())
    if (!usable.length) return warn('该餐谱缺少可用的食材')
    const left = usable.length - MOST_INGREDIENTS
    take(usable.slice(0, MOST_INGREDIENTS))
    visible.value = false
    warn(`已导入 ${Math.min(usable.length, MOST_INGREDIENTS)} 种食材${left > 0 ? `，超出的 ${left} 种已忽略` : ''}`)
  }

  return {
    visible,
    plans,
    state,
    loadMore: list.loadMore,
    retry: () => void list.reload(),
    open,
    importPlan,
    /** The plans are another pet's now, or were changed. */
    forget: () => void (known = false),
    managePlans() {
      if (!mayAct()) return
      visible.value = false
      void navigateTo(withQuery('/pages/weight/meal-plan/index', { petId: petId() }))
    },
  }
}
export type PlanImport = ReturnType<typeof usePlanImport>
