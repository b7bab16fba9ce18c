import dayjs from 'dayjs'

type Time = string | number | Date | null | undefined

/** Milliseconds, as some backends write large numbers. */
const DIGITS = /^\d{12,}$/

/** A time in any form that the backend sends; not valid for one that is missing or can't be read. */
export const readTime = (time: Time) => dayjs(typeof time === 'string' && DIGITS.test(time) ? Number(time) : time || Number.NaN)

/** The same in ms. A phone's own `Date` can't read "2026-03-10 08:00:00" on older iPhones. */
export const momentOf = (time: Time): number => readTime(time).valueOf()

/** A moment in local time, as in `formatTime(time, 'YYYY-MM-DD')`; nothing for one that can't be read. */
export function formatTime(time: Time, pattern: string): string {
  const moment = readTime(time)
  return moment.isValid() ? moment.format(pattern) : ''
}
