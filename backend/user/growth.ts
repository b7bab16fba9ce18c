import type { GrowthTask, TaskSection } from '../../src/pages/user/tasks/tasks'
import { area, caller, ok, signedIn } from '../http'
import { pictures } from '../pictures'
import type { User } from './users'

const experience = (amount: number): GrowthTask['reward'] => ({ type: 'experience', experience: amount })
const sticker = (name: string): GrowthTask['reward'] => ({ type: 'sticker', sticker: { name } })

type Task = Omit<GrowthTask, 'id' | 'progress_value' | 'is_completed' | 'is_reward_granted'> & {
  /** How far a user has come who uses the app every day. */
  done: number
}

const sections: { type: string; label: string; tasks: Task[] }[] = [
  {
    type: 'daily',
    label: '每日任务',
    tasks: [
      { name: '今天也来签到', trigger_event: 'consecutive_check_in', description: '打开应用就算数', reward: experience(5), done: 1 },
      {
        name: '学一条养宠知识',
        trigger_event: 'pet_knowledge_viewed',
        reward: experience(10),
        description: '每天一条，两分钟读完',
        done: 0,
      },
      {
        name: '给三条分享点个赞',
        trigger_event: 'community_like_created',
        description: '好内容值得被看见',
        reward: experience(6),
        progress_target: 3,
        done: 2,
      },
    ],
  },
  {
    type: 'growth',
    label: '成长任务',
    tasks: [
      { name: '添加第一只宠物', trigger_event: 'pet_created', description: '给它建一份档案', reward: sticker('第一步'), done: 1 },
      { name: '记录一次体重', trigger_event: 'weight_record_created', description: '趋势比数字更重要', reward: experience(20), done: 1 },
      {
        name: '给疫苗本添一笔',
        trigger_event: 'vaccine_record_created',
        description: '下次什么时候打，交给我们记',
        reward: experience(20),
        done: 0,
      },
      {
        name: '攒够十位粉丝',
        trigger_event: 'user_follower_gained',
        description: '常分享，自然有人来',
        reward: sticker('小有名气'),
        progress_target: 10,
        done: 6,
      },
    ],
  },
]

function taskFor(user: User, { done, ...task }: Task, id: number): GrowthTask {
  const value = user.followers ? done : 0
  const completed = value >= (task.progress_target ?? 1)
  return { id, ...task, progress_value: value, is_completed: completed, is_reward_granted: completed }
}

const stickers = [
  ['第一步', 'cat', 11, '添加第一只宠物'],
  ['小有名气', 'corgi', 4, '攒够十位粉丝'],
  ['满月', 'grey-cat', 7, '连续签到三十天'],
  ['罐头自由', 'dog', 8, '在商城完成三笔订单'],
  ['一起散步', 'poodle', 2, '参加一次线下活动'],
  ['安静的朋友', 'rabbit', 3, '写满十篇养宠日记'],
  ['领养代替购买', 'black-cat', 9, '完成一次领养'],
  ['守时', 'white-dog', 5, ''],
] as const

export const growth = area()

growth.get('/tasks', signedIn, call => {
  const user = caller(call)
  let id = 0
  const own = sections.map((section): TaskSection => ({ ...section, tasks: section.tasks.map(task => taskFor(user, task, (id += 1))) }))
  const tasks = own.flatMap(section => section.tasks ?? [])
  const completed = tasks.filter(task => task.is_completed).length
  const summary = {
    total_tasks: tasks.length,
    completed_tasks: completed,
    reward_granted_tasks: completed,
    completion_rate: completed / tasks.length,
  }
  return ok(call, { enabled: true, summary, sections: own })
})

growth.get('/stickers', signedIn, call => {
  const owned = caller(call).followers ? 4 : 0
  return ok(call, {
    owned_count: owned,
    stickers: stickers.map(([name, animal, n, requirement], index) => ({
      id: index + 1,
      name,
      is_owned: index < owned,
      owned_image: pictures.pet(animal, n),
      unowned_image: pictures.pet(animal, n),
      requirement_description: requirement,
    })),
  })
})
