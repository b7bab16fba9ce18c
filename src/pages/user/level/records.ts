import { now } from '@/phone'
import { formatTime, momentOf } from '@/utils/dates'
import { toNumber } from '@/utils/numbers'

/** One change of a user's growth value. */
export interface ExperienceRecord {
  id: number | string
  experience?: number
  source_type?: string
  description?: string
  created_at?: string
}

interface Source {
  emoji: string
  label: string
  colour: string
}

const SOURCES: Record<string, Source> = {
  task: { emoji: '🎯', label: '任务奖励', colour: '#c2580a' },
  activity: { emoji: '⚡', label: '活动奖励', colour: '#2563c9' },
  manual: { emoji: '🛠️', label: '手动调整', colour: '#5c6478' },
  daily: { emoji: '📅', label: '每日任务', colour: '#1d7a4f' },
  bonus: { emoji: '🎁', label: '额外奖励', colour: '#6b3fc4' },
}

export const sourceOf = ({ source_type = '' }: ExperienceRecord): Source =>
  (Object.hasOwn(SOURCES, source_type) && SOURCES[source_type]) || { emoji: '⭐', label: '其他来源', colour: '#697084' }

export function formatExperience(value: unknown): string {
  const amount = toNumber(value)
  return amount > 0 ? `+${amount}` : String(amount)
}

const [MINUTE, HOUR, DAY] = [60_000, 3_600_000, 86_400_000]

export function formatGrowthTime(time?: string): string {
  const passed = now() - momentOf(time)
  if (Number.isNaN(passed)) return ''
  if (passed < MINUTE) return '刚刚'
  if (passed < HOUR) return `${Math.floor(passed / MINUTE)}分钟前`
  if (passed < DAY) return `${Math.floor(passed / HOUR)}小时前`
  return passed < 30 * DAY ? `${Math.floor(passed / DAY)}天前` : formatTime(time, 'YYYY/M/D')
}
