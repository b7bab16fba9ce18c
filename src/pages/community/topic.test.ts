import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('counts down with a deleted post, and opens no topic above itself', async () => {
  const topic = { id: 3, name: '猫', post_count: 1 }
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/community/topic?id=3',
    answers: {
      'GET /community/topics/3': () => ({ topic }),
      'GET /community/posts': () => ({ posts: [{ id: 1, content: '看 #猫', topics: [topic], author: { id: 1, nickname: '艾米' } }] }),
      'DELETE /community/posts/1': () => ({}),
    },
  })
  await app.tap('#猫', '[role="link"]')
  expect([app.route(), app.sees('1 条公开分享')]).toEqual(['pages/community/topic', true])
  let answer!: (old: object) => void
  app.answer('GET /community/topics/3', () => new Promise(resolve => (answer = resolve)))
  app.modules.phone.bus.emit('diaryPublished')
  await app.tap('更多')
  await app.tap('删除分享')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  app.answer('GET /community/topics/3', () => ({ topic: { ...topic, post_count: 0 } }))
  answer({ topic })
  await app.settle()
  expect(app.sees('0 条公开分享')).toBe(true)
})

it('brings the topic too when another try succeeds', async () => {
  const cut = () => new Error('cut')
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/community/topic?id=1',
    answers: { 'GET /community/topics/1': cut, 'GET /community/posts': cut },
  })
  for (const call of ['GET /community/topics/1', 'GET /community/posts']) app.answer(call, (_, own) => own())
  await app.tap('重新加载')
  expect(app.sees('条公开分享')).toBe(true)
})

it('loads nothing without an id', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/topic?id=abc' })
  expect([app.sees('#话题'), app.requests('GET', '/community/posts').length]).toEqual([true, 0])
})
