import { beforeEach, expect, it, vi } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'
import type { LoginSessionGrant } from './session'

type Modal = { title?: string; content?: string }

let app: Awaited<ReturnType<typeof startApp>>
let client: typeof import('./client').apiClient
let store: ReturnType<typeof import('@/stores/auth').useAuthStore>
let events: string[]

/** What the user is told; a modal stays until the test closes it. */
const told = vi.hoisted(() => [] as [string, string?][])
const modal = vi.hoisted(() => ({ close: (_answer: object) => {} }))

vi.mock('@/utils/device/feedback', async original => ({
  ...(await original<typeof import('@/utils/device/feedback')>()),
  showAppToast: async ({ title }: Modal) => void told.push(['toast', title]),
  showAppLoading: async ({ title }: Modal) => void told.push(['loading', title]),
  hideAppLoading: async () => void told.push(['hideLoading']),
  showAppModal({ content }: Modal) {
    told.push(['modal', content])
    return new Promise(resolve => (modal.close = resolve))
  },
}))

/** The pages that were asked for, and how. */
const moves: string[] = []

async function noteMoves(original: () => Promise<typeof import('@/phone/pages/stack')>) {
  const stack = await original()
  const noted = (name: 'navigateTo' | 'redirectTo' | 'reLaunch') => (url: string) => {
    moves.push(`${name} ${url}`)
    return stack[name](url)
  }
  return { ...stack, navigateTo: noted('navigateTo'), redirectTo: noted('redirectTo'), reLaunch: noted('reLaunch') }
}

async function open(signedIn?: string) {
  // Anew for each start: an app must not find the pages of the one before it.
  vi.doMock('@/phone/pages/stack', noteMoves)
  app = await startApp({ signedIn })
  client = (await import('./client')).apiClient
  store = (await import('@/stores/auth')).useAuthStore()
  told.length = 0
  moves.length = 0
  events = []
  app.modules.phone.bus.on('auth:logged-out', () => events.push('auth:logged-out'))
}
beforeEach(() => open())

const confirmed = { confirm: true, cancel: false, errMsg: 'showModal:ok' }
const caught = (call: Promise<unknown>) => call.catch((error: unknown) => error)

it('tells of a failure once, and gives the caller the rest', async () => {
  const body = (text: string, status = 200) => new Response(text, { status })
  const cases: [() => unknown, [string, string][], object][] = [
    [
      () => refusal(200, '', '库存不足', 7),
      [['modal', '库存不足']],
      { message: '库存不足', code: 'REQUEST_FAILED', statusCode: 200, data: 7 },
    ],
    [() => refusal(500, 'ODD'), [['modal', '请求失败']], { message: '请求失败', code: 'ODD', statusCode: 500 }],
    [() => body('  '), [['modal', '请求失败']], { statusCode: 502 }],
    [() => body('<html>'), [['modal', '请求失败']], { statusCode: 502 }],
    [() => body('<html>', 520), [['modal', '请求失败']], { statusCode: 502 }],
    [() => refusal(400, '', '账户已被封禁'), [['modal', '账户已被封禁']], { statusCode: 400 }],
    [() => new Error('offline'), Array(2).fill(['toast', '网络错误']), { errMsg: 'request:fail offline' }],
  ]
  for (const [answer, words, error] of cases) {
    app.answer('GET /thing', answer)
    const silent = await caught(client.get('/thing', {}, false, { silentError: true }))
    expect(told).toEqual([])
    const errors = await Promise.all([caught(client.get('/thing')), caught(client.get('/thing'))])
    for (const one of [silent, ...errors]) expect(one).toMatchObject(error)
    expect(told).toEqual(words)
    modal.close(confirmed)
    told.length = 0
    await app.settle()
  }
})

it('takes a good answer by its envelope, over the right method', async () => {
  app.answer('PATCH /thing', () => new Response('{"success":true,"data":{"a":1}}', { status: 201 }))
  expect(await client.patch('/thing', { b: 2 })).toEqual({ a: 1 })
  app.answer('DELETE /thing', () => new Response(' {"status":"success"} '))
  expect(await client.del('/thing')).toBe(undefined)
  expect(app.requests('PATCH').at(-1)!.body).toEqual({ b: 2 })
  expect(app.requests('PATCH').at(-1)!.header.get('authorization')).toBe(null)
})

it('shows the loading overlay for what takes longer than a second, on the page that asked', async () => {
  let arrive = () => {}
  app.answer('GET /slow', () => new Promise(resolve => (arrive = () => resolve({}))))
  const sign = () => app.modules.phone.topPage()!.loadingSigns.add(() => true)
  const cases: [string, number, () => Promise<unknown>, unknown[]][] = [
    ['a quick answer', 900, async () => {}, []],
    ['a slow answer', 1000, async () => {}, [['loading', '加载中...'], ['hideLoading']]],
    ['a slow answer to a page that says itself that it loads', 1000, async () => sign(), []],
    ['a slow answer to a page that was left', 1000, () => app.modules.phone.navigateTo('/pages/doc/webview'), []],
  ]
  for (const [what, ms, meanwhile, overlays] of cases) {
    told.length = 0
    const call = client.get('/slow', {}, true)
    await Promise.all([meanwhile(), app.settle()])
    await app.wait(ms)
    arrive()
    await call
    expect(told, what).toEqual(overlays)
  }
})

it('renews the session on a 401 and asks again', async () => {
  await open('艾米')
  const old = store.token
  app.answer('GET /thing', ({ header }) => (header.get('authorization') === `Bearer ${old}` ? refusal(401, 'TOKEN_EXPIRED') : { id: 1 }))
  expect(await client.get('/thing')).toEqual({ id: 1 })
  expect({ told, isLoggedIn: store.isLoggedIn }).toEqual({ told: [], isLoggedIn: true })
})

it('ends a session that no refresh helps, and asks once to sign in', async () => {
  await open('艾米')
  app.answer('GET /thing', () => refusal(401, ''))
  const errors = await Promise.all([caught(client.get('/thing')), caught(client.get('/thing'))])
  expect(errors).toMatchObject(Array(2).fill({ code: 'UNAUTHORIZED', statusCode: 401, message: '登录已失效，请重新登录' }))
  expect([store.token, events]).toEqual(['', ['auth:logged-out']])
  await app.wait(1400)
  expect(moves).toEqual([])
  await app.wait(100)
  await caught(client.get('/thing'))
  expect(told).toEqual([['toast', '登录已失效，请重新登录']])
  expect(moves).toEqual(['navigateTo /pages/login/index'])
})

it.each([
  ['refused', () => refusal(401, ''), { statusCode: 401 }],
  ['answered', () => ({ nickname: '艾米' }), { code: 'SESSION_CHANGED', handled: true }],
])('leaves the next user alone when the last one’s request is %s late', async (_, late, error) => {
  await open('艾米')
  let arrive = () => {}
  app.answer('POST /thing', () => new Promise(resolve => (arrive = () => resolve(late()))))
  const waiting = caught(client.post('/thing'))
  await app.settle()
  const { applyLoginSession, clearSession } = await import('./session')
  await clearSession()
  const grant = await client.post<LoginSessionGrant>('/user/login/password', { identifier: '13800000002', password: 'pawlyra123' })
  await applyLoginSession(grant, { userInfo: grant.user })
  arrive()
  expect(await waiting).toMatchObject(error)
  expect([store.token, app.requests('POST', '/thing').length, told]).toEqual([grant.token, 1, []])
})

it.each([
  ['the last user of a closed account', '艾米', () => refusal(403, 'USER_DISABLED')],
  ['a guest', undefined, () => refusal(401, '')],
  ['a guest who wanted more', undefined, () => refusal(403, 'COMMUNITY_LOGIN_REQUIRED_FOR_MORE')],
])('leaves whoever has signed in alone when %s is refused late', async (_, before, late) => {
  await open(before)
  let arrive = () => {}
  app.answer('GET /first', late)
  app.answer('GET /second', () => new Promise(resolve => (arrive = () => resolve(late()))))
  const waiting = caught(client.get('/second'))
  if (before) await caught(client.get('/first'))
  await app.settle()
  const { applyLoginSession } = await import('./session')
  const grant = await client.post<LoginSessionGrant>('/user/login/password', { identifier: '13800000002', password: 'pawlyra123' })
  await applyLoginSession(grant, { userInfo: grant.user })
  arrive()
  expect(await waiting).toMatchObject({ handled: true })
  expect([store.userInfo?.nickname, told]).toEqual(['老陈', []])
})

it('says nothing of what a closed page wanted to read, but tells whoever writes', async () => {
  await open('艾米')
  const { uploadPetImage } = await import('./upload')
  await app.go('/pages/doc/webview')
  let fail = () => {}
  app.answer('POST /user/token/refresh', () => new Promise(resolve => (fail = () => resolve(new Error('offline')))))
  await app.wait(16 * 60_000)
  const calls = [client.get('/thing'), client.put('/thing'), uploadPetImage('blob:cat')].map(caught)
  await app.back()
  fail()
  expect((await Promise.all(calls)).map(error => (error as { handled?: boolean }).handled)).toEqual([true, undefined, undefined])
})

it('leaves a refused sign-in to its page', async () => {
  await open('艾米')
  app.answer('POST /user/login/password', () => refusal(401, 'INVALID_CREDENTIALS', '密码不正确'))
  expect(await caught(client.post('/user/login/password'))).toMatchObject({ statusCode: 401, message: '密码不正确' })
  expect({ told, isLoggedIn: store.isLoggedIn }).toEqual({ told: [], isLoggedIn: true })
  expect(app.requests('POST', '/user/login/password')[0]!.header.has('authorization')).toBe(false)
})

it('shows a closed account its page, and keeps the session of a sign-in', async () => {
  const cases: [string, () => Response, string, boolean, string][] = [
    ['/thing', () => refusal(403, '', '您的账户已被封禁'), 'USER_DISABLED', false, 'reLaunch'],
    ['/user/login/sms/verify', () => refusal(400, 'user_disabled'), 'user_disabled', true, 'redirectTo'],
  ]
  for (const [path, answer, code, staysSignedIn, move] of cases) {
    await open('艾米')
    app.answer(`POST ${path}`, answer)
    expect(await caught(client.post(path))).toMatchObject({ code, handled: true, success: false })
    await app.settle()
    expect([store.isLoggedIn, told, moves[0]]).toEqual([staysSignedIn, [], `${move} /pages/account/blocked`])
  }
})

it('asks guests once to sign in for more, and lets the calls wait for the answer', async () => {
  app.answer('GET /more', () => refusal(403, 'COMMUNITY_LOGIN_REQUIRED_FOR_MORE'))
  app.answer('GET /other', () => refusal(403, 'ADOPTION_LOGIN_REQUIRED_FOR_MORE'))
  const error = { handled: true, statusCode: 403, message: '登录后查看更多领养内容' }
  expect(await caught(client.get('/other', {}, false, { silentError: true }))).toMatchObject(error)
  expect(told).toEqual([])

  let waiting = 2
  for (const path of ['/more', '/other']) void caught(client.get(path)).then(() => (waiting -= 1))
  await app.settle()
  expect([told, waiting]).toEqual([[['modal', '登录后查看更多社区内容']], 2])
  modal.close(confirmed)
  await app.settle()
  expect([waiting, moves]).toEqual([0, ['navigateTo /pages/login/index']])
})
