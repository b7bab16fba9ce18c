import { area, ok } from '../http'

const current = {
  versionKey: 'spring-parasites',
  title: '春天来了，记得驱虫',
  content: '天气转暖，跳蚤和蜱虫也醒了。带毛孩子去草地之前，请先做好体外驱虫，回家后摸摸耳后、脖子和脚趾缝。',
}

export const announcements = area()

announcements.get('/messages/announcements/popup', call => ok(call, { announcement: current }))
