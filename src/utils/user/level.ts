import { toNumber } from '@/utils/numbers'
import { fieldsOf, isRecord } from '@/utils/record'

/** A user's growth level. */
export interface LevelInfo {
  current_level?: number
  current_experience?: number
  /** On the way to the next level, 0 to 100. */
  progress_in_level?: number
  experience_to_next_level?: number
  /** The whole growth value at which the next level begins. */
  required_experience_for_next?: number
  level_name?: string
  is_max_level?: boolean
  level_icon?: string
  level_title_text_color?: string
  level_title_bg_color?: string
  privileges?: { description?: string; benefits?: string[] }
}

const DEFAULT_LEVEL_NAME = '新手铲屎官'

export const percent = (value: unknown): number => Math.min(100, Math.max(0, toNumber(value)))

/** Nothing without a level number above 0. */
export function normalizeLevelInfo(raw: unknown): LevelInfo | undefined {
  const level = toNumber(fieldsOf(raw).current_level)
  if (!isRecord(raw) || level <= 0) return undefined
  const info = raw as LevelInfo
  return {
    ...info,
    current_level: level,
    current_experience: Math.max(0, toNumber(info.current_experience)),
    progress_in_level: percent(info.progress_in_level),
    experience_to_next_level: Math.max(0, toNumber(info.experience_to_next_level)),
    level_name: info.level_name || DEFAULT_LEVEL_NAME,
    is_max_level: Boolean(info.is_max_level),
  }
}
