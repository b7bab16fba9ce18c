import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

/** On another phone. */
async function endSessionOf(name: string) {
  const { endSessions } = await import('../../../backend/user/sessions')
  const { users } = await import('../../../backend/user/users')
  endSessions(users.find(({ nickname }) => nickname === name)!)
}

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

it('stays below the sign-in when it opens for a guest who is there already', async () => {
  const app = await startApp({ open: '/pages/login/index' })
  await app.go('/pages/address/index')
  expect(app.modules.phone.openPages().map(({ route }) => route)).toEqual(['pages/login/index', 'pages/address/index', 'pages/login/index'])
})

it.each([
  ['a form', '/pages/pet/edit?petId=1006&id=1006', [], '给它起个名字', '保存资料'],
  ['an earlier step of a form', '/pages/pet/virtual-adopt', ['下一步'], '请输入宠物名字', '确认领养'],
  ['a sheet over a list', '/pages/weight/reminder-list?action=create', [], '日程标题', '保存'],
])('keeps what was written on %s, however often its user comes back without a sign-in', async (_, address, steps, field, save) => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  await app.go(address)
  for (const step of steps) await app.tap(step)
  await app.type(field, '只有我知道')
  for (const step of steps) await app.tap(step)
  await endSessionOf('艾米')
  for (let tries = 0; tries < 2; tries += 1) {
    await app.tap(save)
    await app.wait(2000)
    expect(app.route()).toBe('pages/login/index')
    await app.back()
  }
  expect(app.find(save)).toBeTruthy()
})

it('asks nobody to sign in again who has just done so', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/liked-posts' })
  await app.signInAnew('13800000002')
  await app.wait(1500)
  expect(app.route()).toBe('pages/community/liked-posts')

  await endSessionOf('老陈')
  await app.swipe('我喜欢的', 0, 300)
  expect(app.sees('登录已失效，请重新登录')).toBe(true)
  await app.signInAnew('13800000001')
  await app.wait(1500)
  expect(app.route()).toBe('pages/community/liked-posts')
})

it('opens no second sign-in when the user of an ended session was quicker', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/liked-posts' })
  await endSessionOf('艾米')
  await app.swipe('我喜欢的', 0, 300)
  await app.go('/pages/login/index')
  await app.wait(2000)
  expect(app.modules.phone.openPages().map(({ route }) => route)).toEqual(['pages/community/liked-posts', 'pages/login/index'])
})

it('reads a page anew for a guest who signs in over it', async () => {
  const app = await startApp({ open: '/pages/community/detail?id=12' })
  expect(app.requests('GET', '/community/posts/12')).toHaveLength(1)
  await app.signInAnew('13800000001')
  expect(app.requests('GET', '/community/posts/12').map(({ header }) => header.has('authorization'))).toEqual([false, true])
})
