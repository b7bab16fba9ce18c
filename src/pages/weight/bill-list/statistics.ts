import { formatTime } from '@/utils/dates'
import { roundTo, toNumber } from '@/utils/numbers'
import { recordsOf } from '@/utils/record'

import { daysFromToday, parseDateKey } from '../days'
import {
  expenseCategories,
  getCategory,
  ONE_TIME,
  type ExpenseCategory,
  type ExpenseMonthSummary,
  type ExpenseRecord,
  type PetSpending,
} from './expenses'

const REST = '#F0F0F2'
const THINNEST_BAR = 2

export const emptyMonth = (): ExpenseMonthSummary => ({
  totalAmount: 0,
  dailyAmount: 0,
  oneTimeAmount: 0,
  totalRecords: 0,
  categoryBreakdown: {},
  petBreakdown: [],
})

export const normalizeSummary = (summary: Partial<ExpenseMonthSummary> = {}): ExpenseMonthSummary => ({
  totalAmount: toNumber(summary.totalAmount),
  dailyAmount: toNumber(summary.dailyAmount),
  oneTimeAmount: toNumber(summary.oneTimeAmount),
  totalRecords: toNumber(summary.totalRecords),
  categoryBreakdown: summary.categoryBreakdown ?? {},
  petBreakdown: recordsOf<PetSpending>(summary.petBreakdown).map(pet => ({
    ...pet,
    amount: toNumber(pet.amount),
    count: toNumber(pet.count),
  })),
})

const less = (amount: number | undefined, by: number) => Math.max(0, roundTo((amount ?? 0) - by, 2))

/** The month without one of its bills. */
export function withoutExpense(month: ExpenseMonthSummary, { amount, category, petId }: ExpenseRecord): ExpenseMonthSummary {
  const { key } = getCategory(category)
  const { [key]: spent, ...categoryBreakdown } = month.categoryBreakdown
  const left = less(spent, amount)
  return {
    totalAmount: less(month.totalAmount, amount),
    dailyAmount: key === ONE_TIME ? month.dailyAmount : less(month.dailyAmount, amount),
    oneTimeAmount: key === ONE_TIME ? less(month.oneTimeAmount, amount) : month.oneTimeAmount,
    totalRecords: Math.max(0, month.totalRecords - 1),
    categoryBreakdown: left ? { ...categoryBreakdown, [key]: left } : categoryBreakdown,
    petBreakdown: month.petBreakdown
      .map(pet => (Number(pet.petId) === Number(petId) ? { ...pet, amount: less(pet.amount, amount), count: pet.count - 1 } : pet))
      .filter(({ count }) => count > 0),
  }
}

type CategoryShare = ExpenseCategory & { amount: number; percent: number; barPercent: number }

/** The categories that money was spent on, most first. */
export function categoryStats({ categoryBreakdown, totalAmount }: ExpenseMonthSummary): CategoryShare[] {
  const spent = expenseCategories
    .map(category => ({ ...category, amount: toNumber(categoryBreakdown[category.key]) }))
    .filter(({ amount }) => amount > 0)
    .toSorted((one, other) => other.amount - one.amount)
  return spent.map(share => ({
    ...share,
    percent: totalAmount ? Math.round((share.amount / totalAmount) * 100) : 0,
    barPercent: Math.max(THINNEST_BAR, (share.amount / spent[0]!.amount) * 100),
  }))
}

/** A ring with a sector for each category; what none of them covers stays grey. */
export function donutGradient(shares: readonly CategoryShare[], total: number): string {
  if (total <= 0) return 'none'
  const stops: string[] = []
  let sum = 0
  const reached = () => Math.min(100, roundTo((sum / total) * 100, 4))
  for (const { amount, color } of shares) {
    const start = reached()
    sum += amount
    if (reached() > start) stops.push(`${color} ${start}%`, `${color} ${reached()}%`)
  }
  if (!stops.length) return 'none'
  if (reached() < 100) stops.push(`${REST} ${reached()}%`, `${REST} 100%`)
  return `conic-gradient(${stops.join(', ')})`
}

export interface DayGroup {
  date: string
  total: number
  records: ExpenseRecord[]
}

/** The bills by their day, in the order in which they come. */
export function groupByDay(records: readonly ExpenseRecord[]): DayGroup[] {
  const days = new Map<string, ExpenseRecord[]>()
  for (const record of records) {
    const date = formatTime(record.recordedAt, 'YYYY-MM-DD')
    days.set(date, [...(days.get(date) ?? []), record])
  }
  return [...days].map(([date, bills]) => ({ date, records: bills, total: bills.reduce((sum, { amount }) => sum + amount, 0) }))
}

export function formatDayLabel(date: string): string {
  const day = parseDateKey(date)
  if (!day) return ''
  return { 0: '今天', [-1]: '昨天' }[daysFromToday(day)] ?? formatTime(day, 'M月D日')
}

/** Grouped by thousands, with two decimals unless it is whole. */
export function formatMoney(value: number): string {
  const amount = Number.isFinite(value) ? roundTo(value, 2) : 0
  const decimals = Number.isInteger(amount) ? 0 : 2
  return amount.toLocaleString('zh-CN', { minimumFractionDigits: decimals, maximumFractionDigits: decimals })
}

export const titleOf = ({ note, subcategory, category }: ExpenseRecord) => note || subcategory || getCategory(category).name
