import type { DiscoverActivity } from '../../src/pages/activity/discover/activities'
import type { DailyKnowledgeStatus } from '../../src/pages/activity/discover/knowledge'
import { area, bodyOf, caller, ok, refuse, signedIn } from '../http'
import { pictures } from '../pictures'
import { DAY, dayAt, today } from '../times'
import { did, timesOf } from '../user/deeds'
import { KNOWLEDGE_GIVES } from '../user/tasks'
import type { User } from '../user/users'

const inDays = (days: number) => new Date(Date.now() + days * DAY).toISOString()

const activities: DiscoverActivity[] = [
  {
    id: 1,
    title: '给毛孩子量体重',
    content: '一周一次，记满四次就能拿到「守时」贴纸。胖一点也欢迎。',
    image: pictures.scene('cat', 9),
    badge_text: '线上,有奖',
    button_text: '去记录',
    start_time: inDays(-6),
    end_time: inDays(22),
    link: '/pages/weight/record',
  },
  {
    id: 2,
    title: '周六公园小型犬聚会',
    content: '人民公园东门，十点集合。腿短的也跟得上。',
    image: pictures.scene('corgi', 3),
    badge_text: '线下 免费',
    button_text: '看看谁去',
    start_time: inDays(3),
    link: '/pages/index/index',
  },
  {
    id: 3,
    title: '猫又不喝水了？',
    content: '它不是不渴，是嫌碗不对。医生教你五个小办法。',
    image: pictures.scene('grey-cat', 7),
    badge_text: '科普',
    date_text: '长期',
    link: 'https://www.pawlyra.example/help',
  },
  {
    id: 4,
    title: '领养开放日',
    content: '救助站的阿May在等你，带上身份证和耐心。',
    image: pictures.scene('white-dog', 2),
    badge_text: '公益',
    button_text: '去看看',
    start_time: inDays(9),
    link: '/pages/adoption/square',
  },
]

const pieces = [
  '猫的胡须和身体差不多宽。它用胡须量一量，就知道能不能钻过去。\n\n所以别剪胡须：剪了以后，它会走得小心翼翼。',
  '狗的鼻纹和人的指纹一样，每只都不同。\n\n给它拍一张鼻子的特写，走丢的时候多一条线索。',
  '兔子的牙一辈子都在长。干草要占食物的八成，磨牙比吃饱更重要。',
]

function knowledgeFor(user: User) {
  const index = (Date.parse(today()) / DAY) % pieces.length
  return {
    completed_today: timesOf(user, 'pet_knowledge_viewed').some(at => dayAt(at) === today()),
    reward_experience: KNOWLEDGE_GIVES,
    knowledge: { id: index + 1, content: pieces[index] },
  } satisfies DailyKnowledgeStatus
}

export const activityCalls = area()

activityCalls.get('/activities/latest', call => ok<{ activities: DiscoverActivity[] }>(call, { activities }))
activityCalls.get('/pet-knowledge/daily-task', signedIn, call => ok<DailyKnowledgeStatus>(call, knowledgeFor(caller(call))))
activityCalls.get('/pet-knowledge/daily-task/preview', signedIn, call => ok<DailyKnowledgeStatus>(call, knowledgeFor(caller(call))))
activityCalls.post('/pet-knowledge/daily-task/view', signedIn, async call => {
  const user = caller(call)
  const { knowledge } = knowledgeFor(user)
  if ((await bodyOf(call)).knowledge_item_id !== knowledge.id) refuse(400, 'WRONG_ITEM', '这不是今天的知识')
  did(user, 'pet_knowledge_viewed', today())
  return ok<DailyKnowledgeStatus>(call, knowledgeFor(user))
})
