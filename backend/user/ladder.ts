import type { LevelInfo } from '../../src/utils/user/level'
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
  hoursAgo: number
}

/** What people do over and over, from today into the past. */
const habits: Gain[] = [
  { experience: 5, source_type: 'daily', description: '每日签到', hoursAgo: 2 },
  { experience: 10, source_type: 'daily', description: '学习今日养宠知识', hoursAgo: 3 },
  { experience: 20, source_type: 'task', description: '记录一次体重', hoursAgo: 26 },
  { experience: 30, source_type: 'activity', description: '参加「给毛孩子量体重」活动', hoursAgo: 75 },
  { experience: -5, source_type: 'manual', description: '重复发布内容，扣除成长值', hoursAgo: 130 },
  { experience: 15, source_type: 'bonus', description: '连续签到七天', hoursAgo: 170 },
]

/** A new user has done nothing yet. */
export const gainsOf = ({ id, followers }: User): Gain[] =>
  followers
    ? Array.from({ length: 9 - (id % 3) }, (_, week) => habits.map(gain => ({ ...gain, hoursAgo: gain.hoursAgo + week * 168 }))).flat()
    : []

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
