import type { FeedbackRecord } from '../../src/pages/user/opinion-box/feedback'
import { area, bodyOf, caller, ok, oneOf, signedIn, textOf } from '../http'
import { DAY } from '../times'

const daysAgo = (days: number) => new Date(Date.now() - days * DAY).toISOString()

const kept = new Map<number, FeedbackRecord[]>([
  [
    1,
    [
      {
        id: 2,
        category: '功能建议',
        content: '体重曲线能不能把健康范围也画出来？奶茶需要一条线提醒它。',
        status: 'in_progress',
        created_at: daysAgo(2),
        need_callback: false,
      },
      {
        id: 1,
        category: '使用问题',
        content: '给豆包预约驱虫提醒，时间选完又跳回今天。',
        status: 'replied',
        reply_content: '已经修好啦，更新到最新版就可以了。替我们摸摸豆包。',
        created_at: daysAgo(21),
        replied_at: daysAgo(20),
        need_callback: true,
        callback_method: 'phone',
        callback_value: '13800000001',
      },
    ],
  ],
])
let lastId = 2

export const feedback = area()

feedback.get('/feedback', signedIn, call =>
  ok<{ items: FeedbackRecord[] }>(call, { items: (kept.get(caller(call).id) ?? []).slice(0, 20) }),
)

feedback.post('/feedback', signedIn, async call => {
  const input = await bodyOf(call)
  const needsCall = input.need_callback === true
  const record: FeedbackRecord = {
    id: (lastId += 1),
    category: textOf(input.category, { name: '类别' }),
    content: textOf(input.content, { name: '内容', min: 5 }),
    status: 'pending',
    created_at: new Date().toISOString(),
    need_callback: needsCall,
    callback_method: needsCall ? oneOf(input.callback_method, ['phone', 'email'], '回访方式') : undefined,
    callback_value: needsCall ? textOf(input.callback_value, { name: '联系方式', min: 1 }) : undefined,
  }
  const { id } = caller(call)
  kept.set(id, [record, ...(kept.get(id) ?? [])])
  return ok(call)
})
