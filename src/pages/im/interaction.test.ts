import { expect, it } from 'vitest'

import { write } from '../../../test/chat'
import { startApp } from '../../../test/start-app'

it('lists likes and comments, newest first', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/interaction' })
  expect(app.text().indexOf('救助站的阿May')).toBeLessThan(app.text().indexOf('奶茶这个眼神，我认得。'))
  const nobody = await startApp({ signedIn: '小满', open: '/pages/im/interaction' })
  expect(nobody.sees('暂无互动消息')).toBe(true)
})

it('finds the notices behind many other messages of the account', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  for (let count = 0; count < 45; count += 1) await write(90002, { title: '通知' }, 'action-card')
  await app.go('/pages/im/interaction')
  expect(app.seen('救助站的阿May', '暂无互动消息')).toEqual({ 救助站的阿May: true, 暂无互动消息: false })
})

it('brings older notices to whoever scrolls to the end of them', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  for (let count = 0; count < 25; count += 1) await write(90002, { category: 'community-interaction' }, 'action-card')
  await app.restart({ open: '/pages/im/interaction' })
  expect(document.querySelectorAll('.notice').length).toBe(25)
  const scroller = document.querySelector('.page:not([inert]) .page__scroller')!
  for (const name of ['scrollHeight', 'clientHeight']) Object.defineProperty(scroller, name, { value: 667 })
  scroller.dispatchEvent(new Event('scroll'))
  await app.wait(100)
  expect(document.querySelectorAll('.notice').length).toBeGreaterThan(25)
})

it('says that there are no notices only when it knows', async () => {
  const account = 'GET /system-config/uni-im/system-account'
  const answers = { [account]: () => new Error('cut') }
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/interaction', answers })
  expect(app.seen('暂无互动消息', '加载失败')).toEqual({ 暂无互动消息: false, 加载失败: true })
  app.answer(account, (_, own) => own())
  await app.tap('重新加载')
  expect(app.sees('救助站的阿May')).toBe(true)
})

it('leads from a like, a comment and a follow to the post and the person', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/interaction' })
  const cards = app.phone.chat
    .findConversation('talk-1-90002')!
    .messages.all.map(({ body }) => body as { content?: string; post: { id: number } })
  const words = '奶茶这个眼神，我认得。'
  await app.tap(words)
  const { post } = cards.find(({ content }) => content === words)!
  expect([app.route(), app.requests('GET', '/community/posts/*').at(-1)?.path]).toEqual([
    'pages/community/detail',
    `/community/posts/${post.id}`,
  ])
  await app.back()
  await app.tap('老陈', '.notice__name')
  expect(app.requests('GET', '/community/users/*/posts').at(-1)?.path).toBe('/community/users/2/posts')
  await app.back()
  await app.tap('关注了你')
  expect(app.requests('GET', '/community/users/*/posts').at(-1)?.path).toBe('/community/users/121/posts')
})
