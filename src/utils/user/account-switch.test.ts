import { expect, it, vi } from 'vitest'

import type { LoginSessionGrant } from '@/utils/api/session'

import { refusal, startApp } from '../../../test/start-app'

type App = Awaited<ReturnType<typeof startApp>>

/** The modules of the running app. */
const core = async () => ({
  ...(await import('./account-switch')),
  ...(await import('./remembered-accounts')),
  store: (await import('@/stores/auth')).useAuthStore(),
})

async function signIn(app: App, phone: string, returnMode = '') {
  const { apiClient } = await import('@/utils/api/client')
  const { completeLogin } = await core()
  const grant = await apiClient.post<LoginSessionGrant>('/user/login/password', { identifier: phone, password: 'pawlyra123' })
  const done = await completeLogin(grant, { loginMethod: 'password', loginHint: '上次使用账号密码登录', returnMode })
  await app.wait(60_000)
  return done
}

/** In the order of their ids. */
async function rows() {
  const { listRememberedAccounts } = await core()
  return (await listRememberedAccounts()).sort((a, b) => Number(a.userId) - Number(b.userId))
}

function heard(app: App) {
  const events: unknown[] = []
  for (const name of ['auth:logged-in', 'auth:logged-out', 'account-switch:updated', 'account-switch:login-complete'])
    app.modules.phone.bus.on(name, payload => events.push([name, ...Object.values(payload ?? {})].join(' ')))
  return events
}

it('keeps the way back for the one who is replaced, and switches there and back', async () => {
  const app = await startApp()
  await signIn(app, '13800000001')
  const events = heard(app)
  expect(await signIn(app, '13800000002', 'account-switch')).toEqual({ switchedUser: true, userId: '2' })
  expect(events).toEqual([
    'auth:logged-out',
    'account-switch:updated upsert 1',
    'auth:logged-in',
    'account-switch:updated upsert 2',
    'account-switch:updated login-side-effects',
    'account-switch:login-complete 2',
  ])

  const { store, switchToRememberedAccount } = await core()
  const { apiClient } = await import('@/utils/api/client')
  expect(await rows()).toMatchObject([
    { nickname: '艾米', subtitle: '138****0001', statusText: '可直接切换', actionText: '切换', secondaryText: '上次使用账号密码登录' },
    { nickname: '老陈', isCurrent: true, statusText: '当前使用', actionText: '' },
  ])
  for (const [id, name] of [
    ['1', '艾米'],
    ['2', '老陈'],
    ['1', '艾米'],
  ] as const) {
    // prettier-ignore
    expect(await switchToRememberedAccount(id)).toEqual({ switched: true })
    expect({ nickname: store.userInfo?.nickname, isLoggedIn: store.isLoggedIn, route: app.route() }).toEqual({
      nickname: name,
      isLoggedIn: true,
      route: 'pages/index/index',
    })
    // Meanwhile the token that was remembered of them is spent.
    vi.setSystemTime(Date.now() + 14.5 * 60_000)
    await apiClient.get('/pets')
  }
  expect(JSON.stringify({ ...localStorage })).not.toContain(store.token)
})

it('can try again after a switch that lost its connection halfway', async () => {
  const app = await startApp()
  await signIn(app, '13800000001')
  await signIn(app, '13800000002')
  const { store, switchToRememberedAccount } = await core()
  app.answer('GET /user/info', (_, own) => own().then(() => new Error('offline')))
  await expect(switchToRememberedAccount('1')).rejects.toMatchObject({ errMsg: 'request:fail offline' })
  expect(store.userInfo?.nickname).toBe('老陈')
  app.answer('GET /user/info', () => undefined)
  expect(await switchToRememberedAccount('1')).toEqual({ switched: true })
})

it('keeps the way back for one whose token is being renewed just then', async () => {
  const app = await startApp()
  await signIn(app, '13800000001')
  const { apiClient } = await import('@/utils/api/client')
  const { completeLogin, switchToRememberedAccount } = await core()
  const grant = await apiClient.post<LoginSessionGrant>('/user/login/password', { identifier: '13800000002', password: 'pawlyra123' })
  const renewal = app.hold('POST /user/token/refresh')
  vi.setSystemTime(Date.now() + 14.5 * 60_000)
  void apiClient.get('/pets').catch(() => {})
  await renewal.arrived
  const signedIn = completeLogin(grant, { loginMethod: 'password', loginHint: '' })
  renewal.release()
  await signedIn
  app.answer('POST /user/token/refresh', () => undefined)
  expect(await switchToRememberedAccount('1')).toEqual({ switched: true })
})

it('asks for a new sign-in where the old session has ended', async () => {
  const app = await startApp()
  await signIn(app, '13800000001')
  await signIn(app, '13800000002')
  const { getStoredAccountRefreshToken, store, switchToRememberedAccount } = await core()
  app.answer('POST /user/token/refresh', () => refusal(401, 'SESSION_REVOKED', '已在别处退出'))
  const ended = { switched: false, requiresReLogin: true }
  expect(await switchToRememberedAccount('1')).toMatchObject({ ...ended, error: { message: '已在别处退出' } })
  expect([store.userInfo?.nickname, await getStoredAccountRefreshToken('1')]).toEqual(['老陈', ''])
  expect((await rows())[0]).toMatchObject({ statusText: '需重新登录', actionText: '重新登录', secondaryText: '登录状态已失效，请重新登录' })
  expect(await switchToRememberedAccount('1')).toEqual(ended)
  expect(await switchToRememberedAccount('9')).toEqual({ switched: false, missing: true })
})

it('remembers three accounts: the fourth replaces one that needs a sign-in anyway, else the one used longest ago', async () => {
  const app = await startApp()
  const { forgetRememberedAccount, getStoredAccountRefreshToken, markStoredAccountNeedsReauth } = await core()
  const ids = async () => (await rows()).map(({ userId }) => userId)
  for (const phone of ['13800000001', '13800000002', '13800000003', '13800000004']) await signIn(app, phone)
  expect([await ids(), await getStoredAccountRefreshToken('1')]).toEqual([['2', '3', '4'], ''])
  await markStoredAccountNeedsReauth('3')
  await signIn(app, '13800000005')
  expect(await ids()).toEqual(['2', '4', '5'])
  await forgetRememberedAccount('4')
  expect([await ids(), await getStoredAccountRefreshToken('4')]).toEqual([['2', '5'], ''])
})

it('signs in where no accounts are remembered', async () => {
  const app = await startApp({ phone: 'miniprogram' })
  await signIn(app, '13800000001')
  const { listRememberedAccounts, store, switchToRememberedAccount } = await core()
  expect({ isLoggedIn: store.isLoggedIn, listRememberedAccounts: await listRememberedAccounts() }).toEqual({
    isLoggedIn: true,
    listRememberedAccounts: [],
  })
  expect(await switchToRememberedAccount('1')).toEqual({ switched: false, unsupported: true })
})

it('tells how long ago an account was used', async () => {
  await startApp()
  const { formatLastUsedText } = await core()
  const hour = 3600_000
  const cases: [ago: number, text: string][] = [
    [0, '1 分钟前使用'],
    [hour - 1, '59 分钟前使用'],
    [hour, '1 小时前使用'],
    [25 * hour, '1 天前使用'],
    [30 * 24 * hour, ''],
  ]
  const now = Date.now()
  vi.setSystemTime(now)
  for (const [ago, text] of cases) expect(formatLastUsedText(new Date(now - ago).toISOString())).toBe(text)
  expect(formatLastUsedText('')).toBe('')
})
