import { formatTime, momentOf } from '@/utils/dates'
import type { PetProfile } from '@/utils/pet/profile'

import { daysFromToday, parseDateKey } from '../days'
import type { DietRecord } from '../diet/diets'
import { formatHomemadeItems } from '../diet/homemade'
import { HEALTH_RECORD_KIND_LABELS } from '../vaccine/records'
import type { DietSummary, HealthOverview, MealPlanSummary, ReminderStats } from './summaries'

const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

export const formatDisplayDate = (time: string) => formatTime(time, 'YYYY-MM-DD') || '--'

const mealOf = ({ brand, items }: DietRecord): string =>
  brand?.name ||
  formatHomemadeItems(items)
    .slice(0, 2)
    .map(({ name }) => name)
    .join('、')

export function describeDiet(record: DietRecord): string {
  const amount = record.amount === undefined ? '' : `${record.amount}${record.unit ?? ''}`
  return joined(record.categoryLabel || '饮食记录', joined(mealOf(record), amount) || '已记录')
}

export function highlightDiet({ todayWaterAmount, totalRecords }: DietSummary) {
  if (todayWaterAmount !== undefined) return { label: '今日饮水', value: `${todayWaterAmount}ml` }
  return totalRecords ? { label: '累计记录', value: `${totalRecords} 条` } : undefined
}

export const describeMealPlans = ({ featuredMealTime, featuredGoal, latestTitle, totalPlans }: MealPlanSummary) =>
  joined(featuredMealTime, featuredGoal || latestTitle, `${totalPlans} 份`)

export const noteMealPlans = ({ recentMealTimes, latestTitle, featuredGoal }: MealPlanSummary) =>
  joined(...recentMealTimes.filter(Boolean).slice(0, 2)) || latestTitle || featuredGoal

const NEAR_DAYS: Record<number, string> = { [-1]: '昨天', 0: '今天', 1: '明天', 2: '后天' }

function describeDueDate(date: string): string {
  const due = parseDateKey(date)
  if (!due) return '时间待定'
  const days = daysFromToday(due)
  if (NEAR_DAYS[days]) return NEAR_DAYS[days]
  if (days < 0) return `${-days}天前`
  return days <= 7 ? `还有${days}天` : formatTime(due, 'M月DD日')
}

/** What a pet's vaccine book holds next. */
export function describeNearest(nearest: HealthOverview['nearest']): string {
  if (!nearest) return '添加记录，系统自动安排下一针'
  const { category, itemName, nextDueDate, nextDoseNumber } = nearest
  const name = itemName || HEALTH_RECORD_KIND_LABELS[category]
  if (!nextDueDate) return `${name} · 时间待安排`
  return joined(describeDueDate(nextDueDate), name, nextDoseNumber ? `第${nextDoseNumber}针` : '')
}

export function describeNextReminder({ total, nextTriggerAt, nextTitle, nextPetId }: ReminderStats, pets: readonly PetProfile[]): string {
  if (!total) return '开启提醒，帮你准时记录'
  if (!nextTriggerAt) return '所有提醒均已排期'
  const moment = new Date(momentOf(nextTriggerAt))
  if (Number.isNaN(moment.getTime())) return joined(nextTitle, '时间待定')
  const days = daysFromToday(moment)
  const day = days === 2 ? undefined : NEAR_DAYS[days]
  return joined(day ?? formatTime(moment, 'M月DD日'), formatTime(moment, 'HH:mm'), nextTitle, pets.find(({ id }) => id === nextPetId)?.name)
}
