import { expect, it } from 'vitest'

import { readReportTarget } from './report-target'

it.each([
  [{ targetType: 'USER', id: '7' }, '举报用户', 7],
  [{ type: 'comment', commentId: '4', id: '5' }, '举报评论', 4],
  [{ id: '', postId: '9' }, '举报分享', 9],
  [{ id: '0', postId: '9' }, '举报分享', 0],
  [{ targetType: 'topic', id: '3' }, '举报分享', 3],
  [{ targetType: 'adoption_post', id: '1/../2' }, '举报领养信息', 0],
])('reads what %j reports', (query, title, id) => {
  expect(readReportTarget(query as unknown as Record<string, string>)).toMatchObject({ title, id })
})
