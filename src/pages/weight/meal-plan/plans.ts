import type { RecordPagination } from '../paging'

export interface MealPlanIngredient {
  name: string
  amount?: number | null
  unit?: string
  note?: string
}

export interface MealPlanStep {
  title?: string
  description?: string
}

/** A recipe that is kept for a pet. */
export interface MealPlan {
  id: number
  petId: number
  title: string
  goal?: string
  /** One of the usual meals, or the user's own words. */
  mealTime: string
  servings: number
  calories?: number
  prepMinutes?: number
  ingredients: MealPlanIngredient[]
  steps: MealPlanStep[]
  tips?: string
  lastPreparedAt?: string
  updatedAt: string
}

export interface MealPlanList {
  records?: MealPlan[]
  pagination?: RecordPagination
  /** What all of the pet's plans together say. */
  summary?: {
    totalPlans?: number
    featuredGoal?: string
    featuredMealTime?: string
    latestUpdatedAt?: string
    recentMealTimes?: string[]
  }
}

export const CUSTOM_TIME = 'custom'

export const mealTimePresets = [
  { label: '早餐', value: '早餐' },
  { label: '午餐', value: '午餐' },
  { label: '晚餐', value: '晚餐' },
  { label: '加餐', value: '加餐' },
  { label: '自定义', value: CUSTOM_TIME },
] as const

/** Plans for a time of the user's own stand only under "all". */
export const mealTimeTabs = [
  { key: 'all', label: '全部' },
  ...mealTimePresets.slice(0, 4).map(({ label, value }) => ({ key: value as string, label })),
]
