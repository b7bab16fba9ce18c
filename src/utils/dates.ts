import dayjs from 'dayjs'

import { now } from '@/phone'

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

type Time = string | number | Date | null | undefined

/** Smaller numbers are seconds, others milliseconds. */
const SECONDS_BELOW = 1e12

/** A time in any form that the backend sends, numbers also as texts; not valid for one that is missing or can't be read. */
export function readTime(time: Time) {
  if (time instanceof Date) return dayjs(time)
  const text = String(time ?? '').trim()
  // "20260310" is a day.
  const number = text.length === 8 ? Number.NaN : Number(text)
  // A database without a date says "0000-00-00".
  if (number === 0 || text.startsWith('0000')) return dayjs(Number.NaN)
  if (Number.isNaN(number)) return dayjs(text)
  return dayjs(number < SECONDS_BELOW ? number * 1000 : number)
}

/** The same in ms. A phone's own `Date` can't read "2026-03-10 08:00:00" on older iPhones. */
export const momentOf = (time: Time): number => readTime(time).valueOf()

/** A moment in local time, as in `formatTime(time, 'YYYY-MM-DD')`; nothing for one that can't be read. */
export function formatTime(time: Time, pattern: string): string {
  const moment = readTime(time)
  return moment.isValid() ? moment.format(pattern) : ''
}

/** "刚刚", "5分钟前", "3小时前", "12天前", then the day; nothing for a time that can't be read. */
export function formatAgo(time: Time, day: string, { soon = MINUTE, days = 30, gap = '' } = {}): string {
  const age = Math.max(0, now() - momentOf(time))
  if (Number.isNaN(age)) return ''
  if (age < soon) return '刚刚'
  if (age < HOUR) return `${Math.floor(age / MINUTE)}${gap}分钟前`
  if (age < DAY) return `${Math.floor(age / HOUR)}${gap}小时前`
  return age < days * DAY ? `${Math.floor(age / DAY)}${gap}天前` : formatTime(time, day)
}
