import { momentOf } from '@/utils/dates'
import { numberOf, roundTo } from '@/utils/numbers'

import type { HealthCategory, PetHealthRecords } from '../vaccine/records'
import { isHealthCategory } from '../vaccine/records'
import type { DietList, DietRecord } from '../diet/diets'
import type { MealPlanList } from '../meal-plan/plans'
import type { RecordReminder } from '../schedule/reminders'

export interface DietSummary {
  latestRecord?: DietRecord
  latestRecordedAt?: string
  totalRecords: number
  /** In ml; 0 says that it has drunk nothing yet. */
  todayWaterAmount?: number
}

export interface ExpenseSummary {
  monthlyAmount: number
  latestRecordedAt?: string
  totalRecords: number
}

export interface MealPlanSummary {
  totalPlans: number
  latestUpdatedAt?: string
  featuredGoal?: string
  featuredMealTime?: string
  recentMealTimes: string[]
  latestTitle?: string
}

/** Of all the user's reminders, whichever pet they are about. */
export interface ReminderStats {
  total: number
  active: number
  nextTriggerAt?: string
  nextTitle: string
  nextPetId?: number
}

export interface HealthOverview {
  upcomingCount: number
  nearest?: { category: HealthCategory; itemName: string; nextDueDate?: string; nextDoseNumber?: number }
}

export function readDietSummary({ records, summary, pagination }: DietList): DietSummary {
  const latestRecord = records?.[0]
  return {
    latestRecord,
    latestRecordedAt: summary?.latestRecordedAt || latestRecord?.recordedAt,
    totalRecords: numberOf(summary?.totalRecords) || numberOf(pagination?.total) || (records?.length ?? 0),
    todayWaterAmount: summary?.todayWaterAmount,
  }
}

const normalizeCurrency = (amount: unknown) => roundTo(numberOf(amount) ?? 0, 2)

export const readExpenseSummary = (summary: Partial<ExpenseSummary> = {}): ExpenseSummary => ({
  monthlyAmount: normalizeCurrency(summary.monthlyAmount),
  latestRecordedAt: summary.latestRecordedAt,
  totalRecords: numberOf(summary.totalRecords) ?? 0,
})

export function readMealPlanSummary({ records, summary, pagination }: MealPlanList): MealPlanSummary {
  const latest = records?.[0]
  return {
    totalPlans: numberOf(summary?.totalPlans) ?? (numberOf(pagination?.total) || (records?.length ?? 0)),
    latestUpdatedAt: summary?.latestUpdatedAt || latest?.updatedAt,
    featuredGoal: summary?.featuredGoal || latest?.goal,
    featuredMealTime: summary?.featuredMealTime || latest?.mealTime,
    recentMealTimes: Array.isArray(summary?.recentMealTimes) ? summary.recentMealTimes : [],
    latestTitle: latest?.title,
  }
}

export function readReminderStats(list: readonly RecordReminder[]): ReminderStats {
  const active = list.filter(({ status }) => status === 'active')
  const dueAt = ({ nextTriggerAt }: RecordReminder) => momentOf(nextTriggerAt)
  const [next] = active.filter(item => !Number.isNaN(dueAt(item))).toSorted((one, other) => dueAt(one) - dueAt(other))
  return {
    total: list.length,
    active: active.length,
    nextTriggerAt: next?.nextTriggerAt,
    nextTitle: next?.title ?? '',
    nextPetId: numberOf(next?.petId),
  }
}

export function readHealthOverview(overview: PetHealthRecords['overview'] = {}): HealthOverview {
  const { upcomingCount, nearest } = overview
  return {
    upcomingCount: typeof upcomingCount === 'number' ? upcomingCount : 0,
    nearest: nearest && {
      category: isHealthCategory(nearest.category) ? nearest.category : 'vaccine',
      itemName: nearest.itemName ?? '',
      nextDueDate: nearest.nextDueDate,
      nextDoseNumber: nearest.nextDoseNumber,
    },
  }
}
