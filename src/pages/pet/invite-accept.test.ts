import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const BUNNY = '/pages/pet/invite-accept?code=bunny-1'

it('shows the invitation after the sign-in, and shares the pet once it is accepted', async () => {
  const app = await startApp({ open: BUNNY })
  expect(app.sees('登录后查看邀请')).toBe(true)
  await app.tap('前往登录')
  const { apiClient } = await import('@/utils/api/client')
  const { applyLoginSession } = await import('@/utils/api/session')
  const grant = await apiClient.post<Parameters<typeof applyLoginSession>[0]>('/user/login/password', {
    identifier: '1',
    password: 'pawlyra123',
  })
  await applyLoginSession(grant, { userInfo: { id: 1 } })
  await app.back()

  expect(app.sees('小满 想与你共享 团团 的成长记录')).toBe(true)
  await app.tap('加入共同记录')
  expect(app.seen('欢迎加入共同记录', '已加入')).toEqual({ 欢迎加入共同记录: true, 已加入: true })
  await app.wait(1200)
  expect(app.route()).toBe('pages/index/index')
  expect(JSON.stringify(app.phone.storage.get('auth'))).toContain('团团')
})

it('says why an invitation can no longer be accepted', async () => {
  const cases = { 'expired-1': '邀请已过期', 'revoked-1': '邀请已被撤回', 'joined-1': '已加入', 'milk-tea-3': '邀请无效或已过期' }
  for (const [code, text] of Object.entries(cases)) {
    const app = await startApp({ signedIn: '艾米', open: `/pages/pet/invite-accept?code=${code}` })
    expect(app.seen(text, '加入共同记录'), code).toEqual({ [text]: true, 加入共同记录: false })
    if (text !== '邀请无效或已过期') continue
    await app.tap('返回首页')
    expect(app.route()).toBe('pages/index/index')
  }
})

it('calls an invitation invalid only when the backend said so', async () => {
  const call = 'GET /pets/invitations/bunny-1'
  const app = await startApp({ signedIn: '艾米', open: BUNNY, answers: { [call]: () => new Error('offline') } })
  expect(app.sees('邀请无效或已过期')).toBe(false)
  app.answer(call, () => refusal(404, 'NOT_FOUND', '邀请不存在'))
  await app.tap('重新加载')
  expect(app.sees('邀请无效或已过期')).toBe(true)
})

it('shares the way to this very invitation', async () => {
  const app = await startApp({ phone: 'miniprogram', open: BUNNY })
  await app.tap('转发此页')
  await app.tap('发送给朋友')
  await app.wait(400)
  expect(app.text()).toContain(`已分享：邀请你一起记录 宠物 的成长（${BUNNY}）`)
})
