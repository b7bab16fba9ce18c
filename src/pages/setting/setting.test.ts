import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

it('signs out also when the backend is out of reach, and remembers the account', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/index' })
  app.answer('POST /user/logout', () => new Error('offline'))
  await app.tap('退出登录')
  await app.tap('确定')
  await app.wait(1000)
  const { findStoredAccount } = await import('@/utils/user/account-switch')
  expect({ route: app.route(), account: findStoredAccount('1') }).toMatchObject({
    route: 'pages/index/index',
    account: { status: 'reauth', loginHint: '已退出登录，需要重新登录' },
  })
})

it('signs out nobody who has signed in while the backend was still being told', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/setting/index' })
  await app.signInAnew('13800000001')
  const told = app.hold('POST /user/logout')
  await app.tap('退出登录')
  await app.tap('确定')
  await app.wait(400)
  await told.arrived
  await app.signInAnew('13800000002')
  told.release()
  await app.wait(1000)
  const { listRememberedAccounts } = await import('@/utils/user/account-switch')
  const accounts = await listRememberedAccounts()
  expect([app.route(), Object.fromEntries(accounts.map(({ nickname, statusText }) => [nickname, statusText]))]).toEqual([
    'pages/setting/index',
    { 艾米: '需重新登录', 老陈: '当前使用' },
  ])
})

it('ends at home also when the session has ended already', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/index' })
  for (const call of ['POST /user/logout', 'POST /user/token/refresh']) app.answer(call, () => refusal(401, 'SESSION_REVOKED'))
  await app.tap('退出登录')
  await app.tap('确定')
  await app.wait(3000)
  expect([app.route(), app.sees('登录已失效')]).toEqual(['pages/index/index', false])
})

it('leads a guest to the sign-in once', async () => {
  const app = await startApp({ open: '/pages/setting/index' })
  expect(app.route()).toBe('pages/login/index')
  await app.back()
  expect(app.route()).not.toBe('pages/setting/index')
})

it('comes back to the list of accounts after another sign-in', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/index' })
  await app.tap('切换账号')
  await app.wait(400)
  expect(app.sees('还没有其他账号')).toBe(true)
  await app.tap('添加其他账号')
  await app.wait(400)
  expect(app.route()).toBe('pages/login/index')
  app.modules.phone.bus.emit('account-switch:login-complete', {})
  await app.back()
  await app.wait(400)
  expect(app.sees('管理常用账号，快速切换')).toBe(true)
})

it('changes a password with the old one, then asks to sign in', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/setting/set-password' })
  await app.type('请输入当前密码', 'pawlyra123')
  await app.type('请输入新密码', '123456')
  await app.type('再次输入新密码', '12345')
  await app.tap('保存密码')
  expect(app.requests('POST', '/user/password/set')).toHaveLength(0)
  await app.type('再次输入新密码', '123456')
  await app.tap('保存密码')
  // Going back meanwhile changes nothing: whoever is signed out finds no page of the account.
  await app.tap('返回')
  await app.wait(700)
  expect(app.requests('POST', '/user/password/set')[0]?.body).toEqual({
    newPassword: '123456',
    confirmPassword: '123456',
    currentPassword: 'pawlyra123',
  })
  expect([app.route(), app.sees('密码已更新，请重新登录')]).toEqual(['pages/login/index', true])
})

it('says that the password may be new when no answer came, and leads to the sign-in', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/setting/set-password' })
  app.answer('POST /user/password/set', (_, own) => own().then(() => new Error('the line breaks')))
  await app.type('请输入当前密码', 'pawlyra123')
  for (const field of ['请输入新密码', '再次输入新密码']) await app.type(field, '123456')
  await app.tap('保存密码')
  expect(app.sees('没能确认结果，密码可能已更新')).toBe(true)
  app.answer('POST /user/password/set', (_, own) => own())
  await app.tap('保存密码')
  await app.wait(1600)
  expect(app.route()).toBe('pages/login/index')
})

it('deletes the account with the code from a text message', async () => {
  const app = await startApp({ signedIn: 'Kiki', open: '/pages/setting/account-delete' })
  await app.tap('获取验证码')
  expect(app.sees('60s')).toBe(true)
  await app.type('请输入6位短信验证码', '验证码 24-68 10，勿告诉他人')
  await app.tap('确认注销')
  await app.tap('立即注销')
  await app.wait(1200)
  expect({ route: app.route(), body: app.requests('POST', '/user/account/delete')[0]?.body }).toEqual({
    route: 'pages/index/index',
    body: { code: '246810' },
  })
})

it('ends the session at the backend too', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/index' })
  let status = 0
  app.answer('POST /user/logout', async (_, own) => {
    const answer = await own()
    status = answer.status
    return answer
  })
  await app.tap('退出登录')
  await app.tap('确定')
  await app.wait(1000)
  expect([status, app.requests('POST', '/user/logout')[0]?.header.get('authorization')]).toEqual([200, expect.stringMatching(/^Bearer ./)])
})

it('keeps the account when the code is wrong, and signs out once it is gone', async () => {
  const app = await startApp({ signedIn: 'Kiki', open: '/pages/setting/account-delete' })
  const end = async (code: string) => {
    await app.type('请输入6位短信验证码', code)
    await app.tap('确认注销')
    await app.tap('立即注销')
    await app.wait(1200)
  }
  await end('111111')
  expect(app.seen('验证码不正确', '没能确认结果')).toEqual({ 验证码不正确: true, 没能确认结果: false })
  await app.tap('知道了')
  await app.wait(300)
  await end('246810')
  await app.wait(3000)
  expect([app.route(), app.sees('登录已失效')]).toEqual(['pages/index/index', false])
})

it('sets a first password without asking for an old one', async () => {
  const app = await startApp({
    signedIn: '老陈',
    open: '/pages/user/index',
    answers: { 'GET /user/info': () => ({ id: 2, phone: '13800000002' }) },
  })
  app.answer('POST /user/password/set', () => null)
  await app.go('/pages/setting/set-password')
  const longest = ' 234567890123456789 '
  for (const field of ['请输入新密码', '再次输入新密码']) await app.type(field, longest)
  await app.tap('保存密码')
  expect(app.requests('POST', '/user/password/set')[0]?.body).toEqual({ newPassword: longest, confirmPassword: longest })
})
