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
