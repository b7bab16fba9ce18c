import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('opens the chat with a person at once and names the case afterwards', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { openPrivateChatWithUser, buildPrivateChatUrl } = await import('./open-chat')
  expect(buildPrivateChatUrl(' 7 ', { adoption_post_id: 0, note: ' ', other: null })).toBe('/pages/im/chat?user_id=7&adoption_post_id=0')
  expect(await openPrivateChatWithUser(' ')).toEqual({ allowed: false, reason: 'invalid_target' })

  const cases = [
    [' 7 ', 'user_active'],
    [1, 'self_chat'],
    [90001, 'exempt_user'],
  ] as const
  for (const [target, reason] of cases) {
    const opened = openPrivateChatWithUser(target)
    await app.settle()
    expect(await opened).toEqual({ allowed: true, reason })
  }
})

it('tells a guest to sign in first, unless it is told to be silent', async () => {
  const app = await startApp({ open: '/pages/login/index' })
  const { openPrivateChatWithUser } = await import('./open-chat')
  expect(await openPrivateChatWithUser(7, {}, { silent: true })).toEqual({ allowed: false, reason: 'login_required' })
  await app.settle()
  expect(app.sees('请先登录')).toBe(false)
  await openPrivateChatWithUser(7)
  await app.settle()
  expect(app.sees('请先登录')).toBe(true)
})
