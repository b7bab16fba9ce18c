import { expect, it } from 'vitest'

import { startApp } from '../../../../test/start-app'

const SQUARE = '/pages/adoption/square'

it('leads a guest to the sign-in only for what is their own', async () => {
  const app = await startApp({ open: SQUARE })
  const lists = () => app.requests('GET', '/adoption/posts').length
  await app.tap('我的送养')
  expect(app.sees('请先登录')).toBe(true)
  await app.wait(150)
  expect(app.route()).toBe('pages/login/index')
  await app.back()
  await app.tap('桂花')
  expect(app.route()).toBe('pages/adoption/detail')
  await app.tap('立即领养')
  await app.wait(150)
  expect(app.route()).toBe('pages/login/index')

  const before = lists()
  await app.go('/pages/login/account')
  await app.type('请输入账号ID或手机号', '13800000001')
  await app.type('请输入密码', 'pawlyra123')
  await app.tap('登录', 'button')
  await app.wait(1000)
  expect(lists()).toBe(before + 1)
  // It's her own.
  expect([app.route(), app.sees('查看领养意向')]).toEqual(['pages/adoption/detail', true])
})

it('asks for further pages only of what was searched', async () => {
  const app = await startApp({ signedIn: '艾米', open: SQUARE })
  const lists = () => app.requests('GET', '/adoption/posts').map(({ query }) => [query.page, query.keyword, query.latitude])
  expect(lists()).toEqual([['1', undefined, '31.2165']])

  // A reload that fails leaves the old cards, and the new words have no next page yet.
  await app.type('输入关键词/品种...', '橘猫')
  app.answer('GET /adoption/posts', () => new Error('offline'))
  await app.swipe('豆花', 0, 300)
  expect(lists()).toHaveLength(2)
  app.answer('GET /adoption/posts', (_, own) => own())
  await app.tap('加载更多')
  expect(lists().at(-1)).toEqual(['1', '橘猫', '31.2165'])
  expect(app.seen('桂花', '豆花')).toEqual({ 桂花: true, 豆花: false })
})

it('loses the animal that its giver has deleted', async () => {
  const app = await startApp({ signedIn: '艾米', open: SQUARE })
  await app.tap('桂花')
  await app.tap('更多')
  await app.tap('删除信息')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(800)
  expect([app.route(), app.sees('橘猫 · 3个月')]).toEqual(['pages/adoption/square', false])
})
