import dayjs from 'dayjs'

/** A moment in local time, as in `formatTime(time, 'YYYY-MM-DD')`; nothing for one that can't be read. */
export function formatTime(time: string | number | Date | null | undefined, pattern: string): string {
  const moment = dayjs(time || Number.NaN)
  return moment.isValid() ? moment.format(pattern) : ''
}
