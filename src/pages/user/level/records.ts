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
