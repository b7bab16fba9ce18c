import { now } from '../clock'

const MINUTE = 60_000
const two = (value: number) => String(value).padStart(2, '0')

/** When something was said, as one would tell it now. */
export function friendlyTime(ms: number): string {
  if (!ms) return ''
  const [today, moment] = [new Date(now()), new Date(ms)]
  const passed = now() - ms
  const clock = `${two(moment.getHours())}:${two(moment.getMinutes())}`
  if (passed < MINUTE) return '刚刚'
  if (passed < 60 * MINUTE) return `${Math.floor(passed / MINUTE)}分钟前`
  if (moment.toDateString() === today.toDateString()) return clock
  today.setDate(today.getDate() - 1)
  if (moment.toDateString() === today.toDateString()) return `昨天 ${clock}`
  const day = `${moment.getMonth() + 1}月${moment.getDate()}日`
  return moment.getFullYear() === new Date(now()).getFullYear() ? day : `${moment.getFullYear()}年${day}`
}
