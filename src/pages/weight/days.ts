import { now } from '@/phone'
import { DAY, formatTime } from '@/utils/dates'

/** The local midnight of a day written as YYYY-MM-DD; nothing for any other text. A day too many runs into the next month. */
export function parseDateKey(text: string | undefined): Date | undefined {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text ?? '') ?? []
  return year ? new Date(Number(year), Number(month) - 1, Number(day)) : undefined
}

export const formatDateKey = (time: Date | number) => formatTime(time, 'YYYY-MM-DD')

/** The local day that a value stands for, as YYYY-MM-DD. */
export const normalizeDateString = (value: unknown): string =>
  typeof value === 'string' && parseDateKey(value) ? value : formatTime(value as string, 'YYYY-MM-DD')

export const today = () => formatDateKey(now())

const midnightOf = (time: Date | number) => new Date(time).setHours(0, 0, 0, 0)

/** Calendar days from one moment to another, also over a change of the clocks. */
export const daysBetween = (from: Date | number, to: Date | number) => Math.round((midnightOf(to) - midnightOf(from)) / DAY)

export const daysFromToday = (time: Date | number, from: number = now()) => daysBetween(from, time)

/** The same time so many days later. */
export function addDays(day: Date, days: number): Date {
  const moved = new Date(day)
  moved.setDate(moved.getDate() + days)
  return moved
}

/** Of a month written as YYYY-MM. */
export function monthLater(month: string, step: number): string {
  const [year = 0, number = 1] = month.split('-').map(Number)
  return formatTime(new Date(year, number - 1 + step, 1), 'YYYY-MM')
}
