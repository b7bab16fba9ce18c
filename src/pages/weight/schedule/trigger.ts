import { formatTime, momentOf } from '@/utils/dates'

import { addDays, formatDateKey, parseDateKey } from '../days'
import { WEEKDAYS } from './reminders'

const MOST_DAYS = 366
/** Monday first. */
const WEEK = [1, 2, 3, 4, 5, 6, 0]

/** When a reminder fires. */
interface Plan {
  remindTime: string
  repeatType: string
  repeatDays: number[]
  startDate?: string
  endDate?: string
}

/** A day that the calendar has: there is no February 30th. */
export function parseReminderDate(text: string | undefined): Date | undefined {
  const day = parseDateKey(text)
  return day && formatDateKey(day) === text ? day : undefined
}

export const sortReminderWeekdays = (days: readonly number[]) => WEEK.filter(day => days.includes(day))

/** The first moment after `from` at which a reminder fires; nothing when there is none any more. */
export function computeNextTriggerAt({ remindTime, repeatType, repeatDays, startDate, endDate }: Plan, from: number): Date | undefined {
  const [, hours, minutes] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(remindTime.trim()) ?? []
  const [start, end] = [parseReminderDate(startDate), parseReminderDate(endDate)]
  if (!hours || (startDate && !start) || (endDate && !end) || (start && end && start > end)) return undefined

  const at = (day: Date) => new Date(new Date(day).setHours(Number(hours), Number(minutes), 0, 0))
  const today = new Date(new Date(from).setHours(0, 0, 0, 0))
  const isAhead = (moment: Date) => moment.getTime() > from

  if (repeatType === 'once') {
    const moment = at(start ?? today)
    if (isAhead(moment)) return moment
    return start ? undefined : at(addDays(today, 1))
  }
  if (repeatType !== 'daily' && repeatType !== 'weekly') return undefined
  const first = start && start > today ? start : today
  const days = Array.from({ length: MOST_DAYS }, (_, ahead) => addDays(first, ahead))
  const found = days.find(day => (!end || day <= end) && (repeatType === 'daily' || repeatDays.includes(day.getDay())) && isAhead(at(day)))
  return found && at(found)
}

/** 记录体重 becomes 记录豆包的体重. */
export function personalizeReminderTitle(title: string, petName: string | undefined): string {
  if (!title || !petName || title.includes(`${petName}的`)) return title
  if (title.includes(petName)) return title.replace(petName, () => `${petName}的`)
  return title.replace(/^记录/, () => `记录${petName}的`)
}

export function formatReminderDate(time: string | Date | undefined, { weekday = false } = {}): string {
  const day = typeof time === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(time) ? parseReminderDate(time) : time && new Date(momentOf(time))
  const text = formatTime(day, 'YYYY年M月D日')
  return text && weekday && day ? `${text}（${WEEKDAYS[day.getDay()]}）` : text
}
