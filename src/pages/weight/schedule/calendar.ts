import { now } from '@/phone'
import { formatTime } from '@/utils/dates'

import { formatDateKey, parseDateKey } from '../days'
import type { RecordReminder } from './reminders'

const QUARTER = 15 * 60_000

export interface DayCell {
  dateKey: string
  day: number
  isToday: boolean
  tasks: RecordReminder[]
}

export function occursOn({ startDate, endDate, repeatType, repeatDays }: RecordReminder, dateKey: string): boolean {
  const [day, start, end] = [dateKey, startDate, endDate].map(parseDateKey)
  if (!day || !start) return false
  if (repeatType === 'once') return startDate === dateKey
  if (day < start || (end && day > end)) return false
  return repeatType === 'daily' || (repeatType === 'weekly' && repeatDays.includes(day.getDay()))
}

/** What there is to do on a day, by the hour. */
export const tasksOn = (reminders: readonly RecordReminder[], dateKey: string) =>
  reminders
    .filter(item => item.status !== 'deleted' && occursOn(item, dateKey))
    .toSorted((one, other) => (one.remindTime < other.remindTime ? -1 : Number(one.remindTime > other.remindTime)))

/** The weeks of a month from Sunday on; days of other months are empty cells. */
export function calendarCells(month: string, reminders: readonly RecordReminder[], today: string): (DayCell | undefined)[] {
  const [year = 0, number = 1] = month.split('-').map(Number)
  const before = new Date(year, number - 1, 1).getDay()
  const days = new Date(year, number, 0).getDate()
  return Array.from({ length: Math.ceil((before + days) / 7) * 7 }, (_, cell) => {
    const day = cell - before + 1
    if (day < 1 || day > days) return undefined
    const dateKey = formatDateKey(new Date(year, number - 1, day))
    return { dateKey, day, isToday: dateKey === today, tasks: tasksOn(reminders, dateKey) }
  })
}

/** For today a quarter of an hour from now, unless that is tomorrow; any other day has no usual time. */
export function defaultScheduleTime(dateKey: string, from: number = now()): string {
  if (dateKey !== formatDateKey(from)) return ''
  const soon = from + QUARTER
  return formatTime(formatDateKey(soon) === dateKey ? soon : from, 'HH:mm')
}
