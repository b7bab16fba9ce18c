import { expect, it } from 'vitest'

import { callWith } from '../test/backend'
import { backend } from './index'

const call = (method: string, path: string, body?: object, token?: string) => callWith<Record<string, string>>(method, path, body, token)

const signIn = async (phone = '13800000001') =>
  (await call('POST', '/user/login/password', { identifier: phone, password: 'pawlyra123' })).data

it('renews a session once for each refresh token, and ends it on a replay', async () => {
  const first = await signIn()
  const second = (await call('POST', '/user/token/refresh', { refreshToken: first.refreshToken })).data
  expect((await call('GET', '/user/info', undefined, second.token)).data.nickname).toBe('艾米')
  expect((await call('POST', '/user/token/refresh', { refreshToken: first.refreshToken })).code).toBe('REFRESH_TOKEN_REPLAYED')
  expect((await call('GET', '/user/info', undefined, second.token)).http).toBe(401)
})

it('ends a session that a thief has renewed before its user could, as soon as the user goes on', async () => {
  const renew = async ({ refreshToken }: Record<string, string>) => call('POST', '/user/token/refresh', { refreshToken })
  const first = await signIn()
  const [own, stolen] = [(await renew(first)).data, (await renew(first)).data]
  expect((await call('GET', '/user/info', undefined, own.token)).http).toBe(401)
  expect((await renew(own)).code).toBe('REFRESH_TOKEN_REPLAYED')
  expect((await call('GET', '/user/info', undefined, stolen.token)).http).toBe(401)
})

it('knows nobody by an empty device id, and ends only the session that asks there', async () => {
  const unnamed = (path: string, body: object, token?: string) => callWith<{ token: string }>('POST', path, body, token, '')
  const enter = async () => (await unnamed('/user/login/password', { identifier: '13800000001', password: 'pawlyra123' })).data.token
  const tokens = [await enter(), await enter(), (await signIn()).token]
  expect((await unnamed('/user/session/bootstrap', { wxCode: 'code' })).code).toBe('SESSION_NOT_FOUND')
  await unnamed('/user/logout', {}, tokens[0])
  const answers = await Promise.all(tokens.map(token => call('GET', '/user/info', undefined, token)))
  expect(answers.map(({ http }) => http)).toEqual([401, 200, 200])
})

it('refuses in words for people and codes for the app', async () => {
  const cases: [string, object | undefined, string][] = [
    ['/user/login/password', { identifier: '13800000001', password: 'wrong' }, 'INVALID_CREDENTIALS'],
    ['/user/login/password', { identifier: '13800000009', password: 'pawlyra123' }, 'USER_DISABLED'],
    ['/user/login/sms/send', { phone: '123' }, 'INVALID_PHONE'],
    ['/user/login/sms/verify', undefined, 'INVALID_PHONE'],
    ['/captcha/verify', { captchaId: { toString: 1 } }, 'CAPTCHA_EXPIRED'],
    ['/no/such/thing', {}, 'NOT_FOUND'],
  ]
  for (const [path, body, code] of cases) {
    const answer = await call('POST', path, body)
    expect(answer.code, path).toBe(code)
    expect(answer.message, path).toMatch(/[一-龥]/)
  }
})

it('does a write that comes again under its key once, and another one anew', async () => {
  const { token } = await signIn()
  const addPet = async (name: string) => {
    const headers = { 'idempotency-key': 'first', authorization: `Bearer ${token}` }
    const body = JSON.stringify({ name, type: '猫猫', gender: '未知' })
    const answer = await backend.fetch(new Request('http://localhost/api/pets/add', { method: 'POST', headers, body }))
    return ((await answer.json()) as { data: { pet: { id: number } } }).data.pet.id
  }
  const first = await addPet('汤圆')
  expect([await addPet('汤圆'), await addPet('元宵')]).toEqual([first, first + 1])
})

it('stores only what it signed for, and serves it', async () => {
  const { token } = await signIn()
  const { data } = await call('GET', '/upload/oss-credentials?scene=pet&filename=a.png', undefined, token)
  const send = (key: string) => {
    const form = new FormData()
    form.append('policy', data.policy!)
    form.append('x-oss-signature', data.x_oss_signature!)
    form.append('key', key)
    form.append('file', new Blob(['picture'], { type: 'image/png' }), 'a.png')
    return backend.fetch(new Request(data.uploadUrl!, { method: 'POST', body: form }))
  }
  expect((await send('pet/other.png')).status).toBe(403)
  expect((await send(data.objectKey!)).status).toBe(204)
  const served = await backend.fetch(new Request(`${data.uploadUrl}/${data.objectKey}`))
  expect([served.headers.get('content-type'), await served.text()]).toEqual(['image/png', 'picture'])
})
