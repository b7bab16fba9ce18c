import { expect, it, vi } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'
import type { LoginSessionGrant } from './session'

type App = Awaited<ReturnType<typeof startApp>>

/** The modules of the running app. */
const core = async () => ({
  ...(await import('./session')),
  ...(await import('./client')),
  store: (await import('@/stores/auth')).useAuthStore(),
})

const askForGrant = async (identifier: string) =>
  (await core()).apiClient.post<LoginSessionGrant>('/user/login/password', { identifier, password: 'pawlyra123' })

async function signIn(identifier = '13800000001') {
  const { applyLoginSession } = await core()
  const grant = await askForGrant(identifier)
  await applyLoginSession(grant, { userInfo: grant.user })
  return grant
}

const refreshes = (app: App) => app.requests('POST', '/user/token/refresh')
const tokenIsOld = () => vi.setSystemTime(Date.now() + 14.5 * 60_000)
const heard = (app: App) => {
  const events: string[] = []
  for (const name of ['auth:logged-in', 'auth:logged-out']) app.modules.phone.bus.on(name, () => events.push(name))
  return events
}

it('renews the token once for all who wait for it', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient, store } = await core()
  const [atStart, before] = [refreshes(app).length, store.token]
  tokenIsOld()
  await Promise.all(Array.from({ length: 5 }, () => apiClient.get('/user/info', { waiting: 1 })))
  expect(refreshes(app)).toHaveLength(atStart + 1)
  expect(store.token).not.toBe(before)
  const sent = app.requests('GET', '/user/info').filter(({ query }) => query.waiting)
  expect(sent.map(({ header }) => header.get('authorization'))).toEqual(Array(5).fill(`Bearer ${store.token}`))
})

it.each([
  ['a new token', () => ({ token: 'late', refreshToken: 'late', accessTokenExpiresAt: Date.now() + 900_000 })],
  ['the end of the session', () => refusal(401, 'SESSION_REVOKED')],
  ['nothing', () => new Error('offline')],
])('lets a refresh that ends after a sign-out touch nobody: %s', async (_, late) => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient, clearSession, getStoredRefreshToken, store } = await core()
  let answer: (value: unknown) => void = () => {}
  app.answer('POST /user/token/refresh', () => new Promise(resolve => (answer = resolve)))
  tokenIsOld()
  const waiting = apiClient.get('/user/info').catch((error: unknown) => error)
  await app.settle()

  await clearSession()
  const { token, refreshToken } = await signIn('13800000002')
  answer(late())
  expect(await waiting).toMatchObject({ code: 'SESSION_CHANGED' })
  await app.settle()
  expect([store.token, store.userInfo?.nickname, await getStoredRefreshToken()]).toEqual([token, '老陈', refreshToken])
})

it('signs out for good also while a new token is being stored', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient, clearSession, getStoredRefreshToken, store } = await core()
  const storage = app.phone.secureStorage!
  const { setRefreshToken } = storage
  let write = () => {}
  storage.setRefreshToken = token => new Promise<void>(resolve => (write = resolve)).then(() => setRefreshToken(token))
  tokenIsOld()
  const waiting = apiClient.get('/user/info').catch((error: unknown) => error)
  await app.settle()
  const signedOut = clearSession()
  await app.settle()
  write()
  await signedOut
  expect(await waiting).toMatchObject({ code: 'SESSION_CHANGED' })
  expect([store.token, store.sessionMode, await getStoredRefreshToken()]).toEqual(['', '', ''])
})

it.each(['android', 'ios', 'harmony', 'miniprogram'] as const)('comes back signed in after a restart: %s', async phone => {
  const first = await startApp({ phone })
  await signIn()
  await first.settle()
  const { token, petList, setSelectedPet } = (await core()).store
  setSelectedPet(petList.at(-1)!)
  expect(JSON.stringify({ ...localStorage })).not.toContain(token)

  const app = await first.restart()
  const { sessionRestorePromise, store } = await core()
  expect(await sessionRestorePromise).toEqual({ restored: true, mode: 'strict' })
  expect({ isLoggedIn: store.isLoggedIn, nickname: store.userInfo?.nickname, name: store.selectedPet?.name }).toEqual({
    isLoggedIn: true,
    nickname: '艾米',
    name: petList.at(-1)!.name,
  })
  expect(app.requests('POST').filter(({ path }) => /refresh|bootstrap/.test(path))).toHaveLength(1)
})

it('leaves no token of an older version readable on the phone', async () => {
  const first = await startApp()
  const keys = ['pet:access_token', 'pet:refresh_token']
  for (const key of keys) first.phone.storage.set(key, 'old-secret')
  const { phone } = await first.restart()
  expect(keys.map(phone.storage.get)).toEqual([undefined, undefined])
})

it('stays signed out after a restart, also when the key store could not be emptied', async () => {
  const first = await startApp()
  await signIn()
  await first.settle()
  first.phone.secureStorage!.removeRefreshToken = () => Promise.reject(new Error('the key store is locked'))
  await (await core()).clearSession()

  await first.restart()
  const { sessionRestorePromise, store, getStoredRefreshToken } = await core()
  expect(await sessionRestorePromise).toMatchObject({ restored: false })
  expect({ signedIn: store.isLoggedIn, token: await getStoredRefreshToken() }).toEqual({ signedIn: false, token: '' })
})

it.each(['app', 'web'] as const)('stays signed in only while it runs: %s', async phone => {
  const first = await startApp({ phone })
  await signIn()
  await first.settle()
  expect(await (await core()).resolveAuthToken()).not.toBe('')
  await first.restart()
  const { store } = await core()
  expect([store.token, store.userInfo, store.sessionMode]).toEqual(['', null, ''])
})

it('keeps its user when it is closed while it still restores', async () => {
  const first = await startApp()
  await signIn()
  await first.settle()
  const closed = await first.restart({ answers: { 'POST /user/token/refresh': () => new Promise(() => {}) } })
  await closed.restart()
  const { store } = await core()
  expect({ isLoggedIn: store.isLoggedIn, nickname: store.userInfo?.nickname }).toEqual({ isLoggedIn: true, nickname: '艾米' })
})

it('starts signed out, without a word, when the session can’t be renewed', async () => {
  const first = await startApp()
  await signIn()
  await first.settle()
  const app = await first.restart({ answers: { 'POST /user/token/refresh': () => new Error('offline') } })
  const { sessionRestorePromise, getStoredRefreshToken, store } = await core()
  expect(await sessionRestorePromise).toEqual({ restored: false, mode: 'strict', error: { errMsg: 'request:fail offline' } })
  expect([store.userInfo, store.sessionMode, await getStoredRefreshToken()]).toEqual([null, '', ''])
  expect(app.sees('网络错误')).toBe(false)
})

it('signs out when the backend ends the session', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient, store } = await core()
  const events = heard(app)
  app.answer('POST /user/token/refresh', () => refusal(401, 'SESSION_REVOKED', '已在别处登录'))
  tokenIsOld()
  await expect(apiClient.get('/user/info')).rejects.toMatchObject({ code: 'SESSION_REVOKED', message: '已在别处登录' })
  expect([store.token, events, app.sees('登录已失效，请重新登录')]).toEqual(['', ['auth:logged-out'], true])
})

it('stays signed in when the answer to a refresh is lost', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient } = await core()
  tokenIsOld()
  app.answer('POST /user/token/refresh', (_, own) => own().then(() => new Error('the line breaks')))
  await expect(apiClient.get('/user/info')).rejects.toBeDefined()
  app.answer('POST /user/token/refresh', (_, own) => own())
  expect(await apiClient.get('/user/info')).toMatchObject({ nickname: '艾米' })
})

it.each([
  ['no answer', () => new Error('the line breaks')],
  ["a gateway's 502", () => refusal(502, 'BAD_GATEWAY')],
])('stays signed in when the backend refuses a token and the refresh gets %s', async (_, lost) => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient } = await core()
  app.answer('GET /pets', () => refusal(401, 'TOKEN_EXPIRED'))
  app.answer('POST /user/token/refresh', lost)
  await expect(apiClient.get('/pets')).rejects.not.toMatchObject({ statusCode: 401 })
  expect([(await import('@/stores/auth')).useAuthStore().isLoggedIn, app.sees('登录已失效，请重新登录')]).toEqual([true, false])
})

it('takes only a whole grant, and stores nothing of another', async () => {
  const app = await startApp()
  const { applyLoginSession, getStoredRefreshToken, store } = await core()
  const events = heard(app)
  const { token, refreshToken, ...grant } = await askForGrant('13800000001')
  const good = { ...grant, token: ` ${token} `, refreshToken: ` ${refreshToken}\n` }
  const cases: [object, object][] = [
    [{ token: ' ' }, { message: 'LOGIN_RESPONSE_MISSING_TOKEN' }],
    [{ refreshToken: undefined }, { message: 'STRICT_SESSION_REQUIRED' }],
    [{ sessionMode: 'loose' }, { message: 'STRICT_SESSION_REQUIRED' }],
    [{ refreshToken: 'r'.repeat(8193) }, { errCode: 9011003 }],
  ]
  for (const [change, error] of cases) await expect(applyLoginSession({ ...good, ...change })).rejects.toMatchObject(error)
  expect([store.token, store.sessionMode, await getStoredRefreshToken(), events]).toEqual(['', '', '', []])

  await applyLoginSession(good, { userInfo: { id: 1 } })
  await applyLoginSession(good)
  expect([store.token, store.userInfo, await getStoredRefreshToken(), events]).toEqual([token, { id: 1 }, refreshToken, ['auth:logged-in']])
  await applyLoginSession(good, { userInfo: undefined })
  expect(store.userInfo).toBe(null)
})
