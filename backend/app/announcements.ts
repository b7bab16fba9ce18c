import type { HomeAnnouncement } from '../../src/pages/index/announcement'
import { area, ok } from '../http'
import { today } from '../times'

/** From winter on, each for three months. */
const SEASONS: [versionKey: string, title: string, content: string][] = [
  [
    'winter-warmth',
    '降温了，给它添条毯子',
    '老年和短毛的毛孩子最怕冷。窝要离开地面和窗边，暖气旁边多放一碗水。开车前先敲敲引擎盖，里面可能有流浪猫取暖。',
  ],
  [
    'spring-parasites',
    '春天来了，记得驱虫',
    '天气转暖，跳蚤和蜱虫也醒了。带毛孩子去草地之前，请先做好体外驱虫，回家后摸摸耳后、脖子和脚趾缝。',
  ],
  ['summer-heat', '天热了，别把它留在车里', '太阳底下的车，十分钟就能热到危险。遛狗请赶早晚，出门前用手背试试地面，多备一碗水。'],
  ['autumn-coat', '换毛季，多梳两分钟', '秋天掉毛是正常的。每天梳一梳，猫少吐几次毛球，沙发也少一层。皮肤发红或成片掉毛，请带去看看医生。'],
]

export const announcements = area()

announcements.get('/messages/announcements/popup', call => {
  const month = Number(today().slice(5, 7))
  const [versionKey, title, content] = SEASONS[Math.floor((month % 12) / 3)]!
  return ok<{ announcement: HomeAnnouncement }>(call, { announcement: { versionKey, title, content } })
})
