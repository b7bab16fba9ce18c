import { toNumber } from '@/utils/numbers'
import { type LevelInfo } from '@/utils/user/level'

/** One rung of the ladder of levels. */
export interface LevelConfig {
  id: number
  level?: number
  level_name?: string
  /** The whole growth value at which it begins. */
  required_experience?: number
  icon?: string
  title_text_color?: string
  title_bg_color?: string
}

type LevelState = 'current' | 'done' | 'locked'

export const STATE_TEXTS: Record<LevelState, string> = { current: '当前', done: '已达成', locked: '未达成' }

export function resolveLevelState({ level }: LevelConfig, info?: LevelInfo): LevelState {
  const ahead = toNumber(level) - toNumber(info?.current_level)
  if (!info || ahead > 0) return 'locked'
  return ahead ? 'done' : 'current'
}

export function describeRung(config: LevelConfig, info: LevelInfo): string {
  const state = resolveLevelState(config, info)
  if (state === 'current') return `您当前就是 ${config.level_name}！`
  if (state === 'done') return `恭喜您已达成 ${config.level_name}！`
  const missing = Math.max(0, toNumber(config.required_experience) - toNumber(info.current_experience))
  return `还需 ${missing} 成长值即可升级到 ${config.level_name}`
}

const COLOURS = { color: '#b93c0a', background: 'rgba(255, 160, 21, 0.12)' }
export const tagStyle = (text?: string, ground?: string) => ({
  color: text?.trim() || COLOURS.color,
  background: ground?.trim() || COLOURS.background,
})
