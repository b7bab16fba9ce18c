import { expect, it } from 'vitest'

import { LONG_AGO } from '../../../../test/chat'
import { startApp } from '../../../../test/start-app'

it('blocks a person, and the conversation leaves the list', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  await app.tap('稍后')
  await app.wait(400)
  await app.tap('阿泽医生')
  await app.tap('会话菜单')
  await app.tap('拉黑对方')
  await app.wait(400)
  await app.tap('确认拉黑')
  await app.wait(400)
  expect(app.sees('已拉黑并隐藏会话')).toBe(true)
  await app.wait(1000)
  expect(app.route()).toBe('pages/im/index')
  expect(app.sees('阿泽医生')).toBe(false)
  expect(app.phone.chat.findConversation('talk-1-7')!.messages.all).toEqual([])

  await app.go(`${LONG_AGO}7`)
  await app.tap('会话菜单')
  await app.tap('取消拉黑')
  await app.wait(400)
  await app.tap('取消拉黑')
  await app.wait(400)
  await app.back()
  expect(app.sees('阿泽医生')).toBe(true)
})

it('takes the posts of somebody blocked in a chat out of the feed below', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/index/index' })
  await app.settle()
  const posts = () => [...document.querySelectorAll('article')].filter(post => post.textContent?.includes('阿泽医生')).length
  expect(posts()).toBeGreaterThan(0)

  await app.go(`${LONG_AGO}7`)
  await app.tap('会话菜单')
  await app.tap('拉黑对方')
  await app.wait(400)
  await app.tap('确认拉黑')
  await app.wait(1400)
  expect({ route: app.route(), posts: posts() }).toEqual({ route: 'pages/index/index', posts: 0 })
})

it('knows in its menu what became of a block on another page', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { blockUser, unblockUser } = await import('@/utils/user/blocks')
  const offers = async (entry: string) => {
    await app.tap('会话菜单')
    const offered = app.sees(entry)
    await app.tap('取消')
    await app.wait(400)
    return offered
  }
  for (const [change, entry] of [
    [blockUser, '取消拉黑'],
    [unblockUser, '拉黑对方'],
  ] as const) {
    await app.go('/pages/setting/block-list')
    await change(7)
    await app.back()
    expect([entry, await offers(entry)]).toEqual([entry, true])
  }
})

it('believes no answer that is older than the user’s own change', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}12` })
  const status = app.hold('GET /user/blocks/*/status')
  await app.go('/pages/setting/block-list')
  await app.back()
  await status.arrived
  for (const step of ['会话菜单', '取消拉黑', '取消拉黑']) {
    await app.tap(step)
    await app.wait(400)
  }
  status.release()
  await app.settle()
  await app.tap('会话菜单')
  expect(app.sees('拉黑对方')).toBe(true)
})
