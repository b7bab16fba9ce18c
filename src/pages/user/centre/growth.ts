import { toNumber } from '@/utils/numbers'
import { type LevelInfo } from '@/utils/user/level'

/** What the profile card says of the user's growth; who has none yet sees how it could look. */
export function describeGrowth(info: LevelInfo | undefined, signedIn: boolean) {
  const example = signedIn ? { level: 4, now: 680, left: 320, progress: 68 } : { level: 1, now: 0, left: 1000, progress: 8 }
  const isTop = info?.is_max_level ?? false
  const level = info?.current_level ?? example.level
  const now = info ? toNumber(info.current_experience) : example.now
  const left = info ? toNumber(info.experience_to_next_level) : example.left
  return {
    level,
    progress: isTop ? 100 : (info?.progress_in_level ?? example.progress),
    meta: !signedIn ? '登录后开启成长等级' : isTop ? '当前已满级' : `距 Lv.${level + 1} 还差 ${left} 成长值`,
    value: `${now} / ${isTop ? now : now + left || 1000}`,
  }
}
