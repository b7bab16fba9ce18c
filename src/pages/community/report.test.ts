import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

it('sends the reason in words, and keeps both when that fails', async () => {
  const app = await startApp({ signedIn: '艾米' })
  await app.wait(3000)
  await app.go('/pages/community/report?targetType=user&userId=5&source=im_chat')
  await app.tap('提交举报')
  expect(app.sees('请选择举报原因')).toBe(true)
  await app.tap('垃圾广告')
  await app.type('请简要描述举报原因，方便我们更快处理。', ' 一直发 ')
  app.answer('POST /community/users/5/report', () => refusal(500, 'NO', '稍后'))
  await app.tap('提交举报')
  await app.tap('知道了')
  await app.wait(400)
  app.answer('POST /community/users/5/report', (_, own) => own())
  await app.tap('提交举报')
  await app.wait(500)
  const body = { reason: '垃圾广告', description: '一直发', source: 'im_chat' }
  expect(app.requests('POST', '/community/users/5/report').map(request => request.body)).toEqual([body, body])
  expect(app.route()).toBe('pages/index/index')
})
