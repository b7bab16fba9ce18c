import { toNumber } from '@/utils/numbers'
import { fieldsOf, firstField, isRecord } from '@/utils/record'
import { trimmed } from '@/utils/text'
import type { DailyCheckInStatus } from '@/utils/user/check-in'

/** What a login streak brings. */
export interface StreakReward {
  goal: number
  rewardName: string
  title: string
  unlockedText: string
}

export function resolveStreakReward(status: DailyCheckInStatus): StreakReward | undefined {
  const source = fieldsOf([status.streak_reward, status.streakReward, status.reward].find(isRecord))
  const text = (...names: string[]) => trimmed(firstField(source, ...names))
  const goal = toNumber(firstField(source, 'goal_days', 'goalDays', 'target_days', 'targetDays', 'goal', 'progress_target'))
  const rewardName = text('reward_name', 'rewardName', 'name', 'title')
  if (firstField(source, 'enabled', 'available', 'has_reward', 'hasReward') === false || goal <= 0 || !rewardName) return undefined
  return { goal, rewardName, title: text('title') || `连续登录满 ${goal} 天`, unlockedText: text('unlocked_text', 'unlockedText') }
}

export function describeReward({ goal, rewardName, unlockedText }: StreakReward, streak: number) {
  const left = Math.max(0, goal - streak)
  return {
    text: left ? `再签到 ${left} 天即可领取「${rewardName}」` : unlockedText || `「${rewardName}」已解锁，快去看看吧`,
    progress: Math.min(100, Math.round((streak / Math.max(1, goal)) * 100)),
  }
}

const DAYS = ['一', '二', '三', '四', '五', '六', '日']

/** The last seven days, Monday first; the later days of this week stand for those of the week before. */
export function weekDays(streak: number, checkedInToday: boolean, moment: number) {
  const today = (new Date(moment).getDay() + 6) % 7
  return DAYS.map((name, day) => {
    const age = (today - day + 7) % 7
    return { name, today: !age, on: checkedInToday ? age < Math.min(streak, 7) : age > 0 && age <= Math.min(streak, 6) }
  })
}
