import { formatTime, momentOf } from '@/utils/dates'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** "5分钟前", "3小时前", "12天前", then the day; nothing for a time that can't be read. */
export function savedTime(time: string | undefined, now: number): string {
  const passed = Math.max(0, now - momentOf(time))
  if (Number.isNaN(passed)) return ''
  if (passed < HOUR) return `${Math.floor(passed / MINUTE)}分钟前`
  if (passed < DAY) return `${Math.floor(passed / HOUR)}小时前`
  return passed < 30 * DAY ? `${Math.floor(passed / DAY)}天前` : formatTime(time, 'YYYY/M/D')
}
