import type { LevelInfo } from '../../src/utils/user/level'
import { DAY, dayAt } from '../times'
import { timesOf } from './deeds'
import { reachedAt, sections } from './tasks'
import type { User } from './users'

interface Rung {
  level: number
  name: string
  from: number
  icon: string
  colours: [text: string, ground: string]
}

const WARM: Rung['colours'] = ['#b93c0a', '#ffe3d8']
const GREEN: Rung['colours'] = ['#1d7a4f', '#e6f6ee']
const VIOLET: Rung['colours'] = ['#6b3fc4', '#efe8ff']

export const ladder: Rung[] = [
  { level: 1, name: '新手铲屎官', from: 0, icon: '🐣', colours: WARM },
  { level: 2, name: '见习饲养员', from: 100, icon: '🥣', colours: WARM },
  { level: 3, name: '合格罐头师', from: 300, icon: '🥫', colours: WARM },
  { level: 4, name: '资深梳毛匠', from: 700, icon: '🛁', colours: GREEN },
  { level: 5, name: '小区遛弯王', from: 1300, icon: '🦮', colours: GREEN },
  { level: 6, name: '毛孩子翻译官', from: 2200, icon: '💬', colours: GREEN },
  { level: 7, name: '猫狗和平使者', from: 3600, icon: '🏆', colours: VIOLET },
  { level: 8, name: '全家最后一名', from: 6000, icon: '👑', colours: VIOLET },
]

const BENEFITS = ['发布时可以添加投票', '每周一张商城满减券', '主页背景可以自定义', '意见箱优先回复']

interface Gain {
  experience: number
  source_type: string
  description: string
  at: number
}

const startedAt = Date.now()

/** What 艾米 got or lost for something else than a task. */
const besides: Gain[] = [
  { experience: 30, source_type: 'activity', description: '参加「给毛孩子量体重」活动', at: startedAt - 3.1 * DAY },
  { experience: -5, source_type: 'manual', description: '重复发布内容，扣除成长值', at: startedAt - 5.4 * DAY },
]

/** Every seventh day in a row brings something more. */
export const STREAK = { days: 7, experience: 15 }

function streakGains(user: User): Gain[] {
  const times = timesOf(user, 'consecutive_check_in')
  let days = 0
  return times.flatMap((at, index) => {
    days = index && dayAt(times[index - 1]! + DAY) === dayAt(at) ? days + 1 : 1
    const { experience } = STREAK
    return days % STREAK.days ? [] : { experience, source_type: 'bonus', description: `连续签到${days}天`, at }
  })
}

/** Everything that has changed the user's growth value, the newest first. */
export function gainsOf(user: User): Gain[] {
  const done = sections.flatMap(section =>
    section.tasks.flatMap(task => {
      const { name = '', gives } = task
      if (typeof gives === 'string') return []
      const source_type = section.type === 'daily' ? 'daily' : 'task'
      return reachedAt(user, section, task).map((at): Gain => ({ experience: gives, source_type, description: name, at }))
    }),
  )
  return [...done, ...streakGains(user), ...(user.id === 1 ? besides : [])].toSorted((one, other) => other.at - one.at)
}

const experienceOf = (user: User) => gainsOf(user).reduce((sum, { experience }) => sum + experience, 0)

export function levelOf(user: User): LevelInfo {
  const experience = experienceOf(user)
  const rung = ladder.findLast(({ from }) => experience >= from)!
  const next = ladder[ladder.indexOf(rung) + 1]
  return {
    current_level: rung.level,
    current_experience: experience,
    progress_in_level: next ? ((experience - rung.from) / (next.from - rung.from)) * 100 : 100,
    experience_to_next_level: next ? next.from - experience : 0,
    required_experience_for_next: next?.from,
    level_name: rung.name,
    is_max_level: !next,
    level_icon: rung.icon,
    level_title_text_color: rung.colours[0],
    level_title_bg_color: rung.colours[1],
    privileges: { description: `${rung.name}已解锁以下权益`, benefits: BENEFITS.slice(0, Math.ceil(rung.level / 2)) },
  }
}
