import type { GrowthTask } from '../../src/pages/user/tasks/tasks'
import { dayAt, today } from '../times'
import { timesOf, type Deed } from './deeds'
import type { User } from './users'

interface Task extends Pick<GrowthTask, 'name' | 'description' | 'action_type' | 'action_value' | 'progress_target'> {
  trigger_event: Deed
  /** Growth value, or the name of a sticker. */
  gives: number | string
}

export interface Section {
  type: 'daily' | 'growth' | 'stickers'
  label: string
  tasks: Task[]
}

/** What learning the day's piece of knowledge brings. */
export const KNOWLEDGE_GIVES = 10

const toDiary = { action_type: 'page', action_value: '/pages/community/diary' }

export const sections: Section[] = [
  {
    type: 'daily',
    label: '每日任务',
    tasks: [
      { name: '每日签到', trigger_event: 'consecutive_check_in', description: '每天来看看就算数', gives: 5 },
      { name: '学一条养宠知识', trigger_event: 'pet_knowledge_viewed', description: '每天一条，两分钟读完', gives: KNOWLEDGE_GIVES },
      { name: '写一篇养宠日记', trigger_event: 'diary_written', description: '一句话也算，只有自己看得到', gives: 10, ...toDiary },
      {
        name: '给三条分享点个赞',
        trigger_event: 'community_like_created',
        description: '好内容值得被看见',
        gives: 6,
        progress_target: 3,
      },
    ],
  },
  {
    type: 'growth',
    label: '成长任务',
    tasks: [
      { name: '记录一次体重', trigger_event: 'weight_record_created', description: '趋势比数字更重要', gives: 20 },
      { name: '给疫苗本添一笔', trigger_event: 'vaccine_record_created', description: '下次什么时候打，交给我们记', gives: 20 },
    ],
  },
  {
    type: 'stickers',
    label: '贴纸任务',
    tasks: [
      { name: '添加第一只宠物', trigger_event: 'pet_created', description: '给它建一份档案', gives: '第一步' },
      {
        name: '攒够十位粉丝',
        trigger_event: 'user_follower_gained',
        description: '常分享，自然有人来',
        gives: '小有名气',
        progress_target: 10,
      },
      {
        name: '记满四次体重',
        trigger_event: 'weight_record_created',
        description: '一周一次，正好一个月',
        gives: '守时',
        progress_target: 4,
      },
      { name: '签到满三十天', trigger_event: 'consecutive_check_in', description: '断了也不要紧', gives: '满月', progress_target: 30 },
      {
        name: '完成三笔商城订单',
        trigger_event: 'product_order_paid',
        description: '罐头总会吃完的',
        gives: '罐头自由',
        progress_target: 3,
      },
      {
        name: '写满十篇养宠日记',
        trigger_event: 'diary_written',
        description: '写给以后的自己看',
        gives: '安静的朋友',
        progress_target: 10,
        ...toDiary,
      },
      {
        name: '完成一次领养',
        trigger_event: 'adoption_completed',
        description: '给它一个家',
        gives: '领养代替购买',
        action_type: 'page',
        action_value: '/pages/adoption/square',
      },
    ],
  },
]

/** When the user reached what a task asks for; a daily one begins anew each day. */
export function reachedAt(user: User, { type }: Section, { trigger_event, progress_target = 1 }: Task): number[] {
  const times = timesOf(user, trigger_event)
  const rounds = type === 'daily' ? [...new Set(times.map(dayAt))].map(day => times.filter(at => dayAt(at) === day)) : [times]
  return rounds.flatMap(round => round[progress_target - 1] ?? [])
}

export function taskFor(user: User, section: Section, { gives, ...task }: Task, id: number): GrowthTask {
  const times = timesOf(user, task.trigger_event)
  const value = (section.type === 'daily' ? times.filter(at => dayAt(at) === today()) : times).length
  const completed = value >= (task.progress_target ?? 1)
  return {
    id,
    ...task,
    reward: typeof gives === 'number' ? { type: 'experience', experience: gives } : { type: 'sticker', sticker: { name: gives } },
    progress_value: value,
    is_completed: completed,
    is_reward_granted: completed,
  }
}
