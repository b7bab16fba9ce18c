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

it('reports what was tapped: the comment, the post or its writer', async () => {
  const post = { id: 12, content: '加我领粮票', author: { id: 113, nickname: '栗子炒年糕' } }
  const comment = { id: 70, content: '私聊发你', user_id: 114, author: { id: 114, nickname: '北极星' } }
  const app = await startApp({
    signedIn: '小满',
    answers: {
      'GET /community/posts/12': () => ({ post }),
      'GET /community/posts/12/comments': () => ({ comments: [comment] }),
      'POST /community/*/*/report': () => null,
    },
  })
  await app.go('/pages/community/detail?id=12')

  async function report(title: string, reason: string) {
    await app.tap(title === '举报评论' ? title : '举报')
    await app.wait(400)
    expect(app.sees(title)).toBe(true)
    await app.tap(reason)
    await app.tap('提交举报')
    await app.wait(500)
  }
  app.find('私聊发你', 'article').dispatchEvent(new Event('contextmenu', { cancelable: true }))
  await app.settle()
  await report('举报评论', '侵权')
  await app.tap('更多')
  await report('举报分享', '垃圾广告')
  await app.tap('栗子炒年糕')
  await app.tap('更多', '.icon-button')
  await report('举报用户', '诈骗欺诈')

  const sent = app.requests('POST', '/community/*/*/report').map(({ path, body }) => [path, body])
  expect(sent).toEqual([
    ['/community/comments/70/report', { reason: '侵权', description: '' }],
    ['/community/posts/12/report', { reason: '垃圾广告', description: '' }],
    ['/community/users/113/report', { reason: '诈骗欺诈', description: '', source: 'community_profile' }],
  ])
})
