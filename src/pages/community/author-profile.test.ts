import { expect, it } from 'vitest'

import { call } from '../../../test/backend'
import { refusal, startApp } from '../../../test/start-app'

it('follows at once, and asks before it lets go', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/community/author-profile?userId=113' })
  const followers = () => document.querySelector('.author__counts dd')!.textContent
  const before = Number(followers())
  await app.tap('关注')
  expect([Number(followers()), app.sees('关注成功')]).toEqual([before + 1, true])
  await app.tap('已关注')
  expect(app.sees('确定要取消关注吗？取消后将不再看到 TA 的分享提醒。')).toBe(true)
  await app.tap('取消关注')
  await app.wait(400)
  expect([Number(followers()), app.requests('DELETE', '/user/follows/113').length]).toEqual([before, 1])
})

it('keeps a follow that a slow answer from before knows nothing of', async () => {
  const app = await startApp({ signedIn: '小满' })
  const slow = app.hold('GET /user/113/follow-stats')
  await app.go('/pages/community/author-profile?userId=113')
  await slow.arrived
  await app.tap('关注')
  app.answer('GET /user/113/follow-stats', (_, own) => own())
  slow.release()
  await app.settle()
  expect([app.find('已关注', 'button').textContent?.trim(), app.sees('柯基腿短，但是爱跑。')]).toEqual(['已关注', true])
})

it('blocks whom it was asked to block, also when a slow answer says that they are blocked already', async () => {
  const app = await startApp({ signedIn: '小满' })
  let answer!: (status: object) => void
  app.answer('GET /user/blocks/113/status', () => new Promise(resolve => (answer = resolve)))
  await app.go('/pages/community/author-profile?userId=113')
  app.find('更多', '.icon-button').click()
  await app.wait(400)
  await app.tap('拉黑')
  answer({ is_blocked: true })
  await app.wait(400)
  await app.tap('确定')
  await app.wait(400)
  expect(app.requests('*', '/user/blocks/113').map(({ method }) => method)).toEqual(['POST'])
})

it('shows the posts again once a block has ended', async () => {
  const app = await startApp({ signedIn: '小满' })
  let failStatus!: (error: Error) => void
  app.answer('GET /user/blocks/113/status', () => new Promise(resolve => (failStatus = resolve)))
  await app.go('/pages/community/author-profile?userId=113')
  const answer = async (choice: string) => {
    await app.wait(400)
    await app.tap(choice)
    await app.wait(400)
    await app.tap('确定')
    await app.wait(400)
  }
  app.find('更多', '.post button').click()
  await answer('拉黑')
  failStatus(new Error('cut'))
  await app.settle()
  expect(app.seen('今天滨江的风很舒服', '关注私聊')).toEqual({ 今天滨江的风很舒服: false, 关注私聊: false })
  app.find('更多', '.icon-button').click()
  await answer('取消拉黑')
  expect(app.seen('今天滨江的风很舒服', '关注私聊')).toEqual({ 今天滨江的风很舒服: true, 关注私聊: true })
})

it('leaves a user who has blocked the viewer, or whom nobody knows', async () => {
  const app = await startApp({ signedIn: '小满' })
  await app.wait(3000)
  app.answer('GET /community/users/2/posts', () => refusal(403, 'BLOCKED_BY_USER', '对方已将你拉黑'))
  for (const userId of ['2', '0', 'x', '-3']) {
    await app.go(`/pages/community/author-profile?userId=${userId}`)
    expect(app.route()).toBe('pages/community/author-profile')
    await app.wait(1300)
    expect(app.route(), userId).toBe('pages/index/index')
    if (userId === '2') await app.tap('知道了')
  }
})

it('shows others only what is public, and nothing to whom the writer has blocked', async () => {
  const list = async (who: string) =>
    (await call<{ posts: { audit_status: string; visibility: string }[] }>(who, 'GET', '/community/users/1/posts')).data
  expect(new Set((await list('艾米')).posts.map(post => `${post.visibility} ${post.audit_status}`)).size).toBe(4)
  expect(new Set((await list('老陈')).posts.map(post => `${post.visibility} ${post.audit_status}`))).toEqual(new Set(['public approved']))
  await call('艾米', 'POST', '/user/blocks/5')
  expect(await list('Kiki')).toBeNull()
})

it('opens the chat with the one whose page it is', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/community/author-profile?userId=113' })
  await app.tap('私聊')
  await app.wait(400)
  expect([app.route(), app.modules.phone.topPage()?.query.user_id]).toEqual(['pages/im/chat', '113'])
})

it('offers nobody to follow, report or block themselves', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/author-profile?userId=1' })
  expect([app.sees('私聊'), document.querySelector('.icon-button[aria-label="更多"]')]).toEqual([false, null])
})
