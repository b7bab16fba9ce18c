import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('opens the sign-in once however often a guest taps, and not for whoever has signed in since', async () => {
  const app = await startApp({ open: '/pages/adoption/index' })
  await app.tap('我要送养发布信息，帮宠物找到新家')
  await app.tap('我要送养发布信息，帮宠物找到新家')
  expect([app.route(), app.sees('请先登录')]).toEqual(['pages/adoption/index', true])
  await app.wait(150)
  expect(app.modules.phone.openPages().map(({ route }) => route)).toEqual(['pages/adoption/index', 'pages/login/index'])
  await app.back()
  await app.tap('我要送养发布信息，帮宠物找到新家')
  await app.signInAnew('13800000001')
  await app.wait(1000)
  expect(app.route()).toBe('pages/adoption/index')
})

it('asks nobody to sign in again who has just done so', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/liked-posts' })
  await app.signInAnew('13800000002')
  await app.wait(1500)
  expect(app.route()).toBe('pages/community/liked-posts')
})

it('reads a page anew for a guest who signs in over it', async () => {
  const app = await startApp({ open: '/pages/community/detail?id=12' })
  expect(app.requests('GET', '/community/posts/12')).toHaveLength(1)
  await app.signInAnew('13800000001')
  expect(app.requests('GET', '/community/posts/12').map(({ header }) => header.has('authorization'))).toEqual([false, true])
})
