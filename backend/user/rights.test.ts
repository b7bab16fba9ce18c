import { expect, it } from 'vitest'

import { call, callWith } from '../../test/backend'

const enter = (identifier: string, password = 'pawlyra123') =>
  callWith<{ token: string }>('POST', '/user/login/password', { identifier, password })
const codes = async (answers: Promise<{ code: string }>[]) => (await Promise.all(answers)).map(({ code }) => code)

it('changes a password only for who knows the old one, and ends the sessions of all phones', async () => {
  const [own, other] = [(await enter('13800000004')).data.token, (await enter('13800000004')).data.token]
  const change = (currentPassword?: string) =>
    callWith('POST', '/user/password/set', { newPassword: 'catcat1', confirmPassword: 'catcat1', currentPassword }, own)
  expect(await codes([change(), change('guessed')])).toEqual(['WRONG_PASSWORD', 'WRONG_PASSWORD'])
  expect((await change('pawlyra123')).code).toBe('OK')
  expect((await callWith('GET', '/user/info', undefined, other)).http).toBe(401)
  expect([(await enter('13800000004')).code, (await enter('13800000004', 'catcat1')).code]).toEqual(['INVALID_CREDENTIALS', 'OK'])
})

it('deletes an account only with the code from the text message, and nobody enters it any more', async () => {
  const { token } = (await enter('13800000008')).data
  const end = (code?: string) => callWith('POST', '/user/account/delete', { code }, token)
  expect(await codes([end(), end('000000')])).toEqual(['INVALID_CODE', 'INVALID_CODE'])
  expect((await callWith('GET', '/user/info', undefined, token)).http).toBe(200)
  expect((await end('246810')).code).toBe('OK')
  expect([(await callWith('GET', '/user/info', undefined, token)).http, (await enter('8')).code]).toEqual([401, 'INVALID_CREDENTIALS'])
})

it('lets nobody try passwords for ever', async () => {
  for (let tries = 0; tries < 5; tries += 1) await enter('13800000006', 'guessed')
  expect((await enter('13800000006')).code).toBe('LOGIN_TEMP_BLOCKED')
})

it('shows feedback only to who wrote it, and others nothing that is private', async () => {
  await call('老陈', 'POST', '/feedback', {
    category: '其他反馈',
    content: '面包说谢谢',
    need_callback: true,
    callback_method: 'phone',
    callback_value: '13800000002',
  })
  expect((await call('小满', 'GET', '/feedback')).data).toEqual({ items: [] })
  expect(JSON.stringify(await call('小满', 'GET', '/user/1/follow-stats'))).not.toMatch(/13800000001|birthday|hasPassword/)
})

it('keeps somebody who was blocked from following, and ends the follow', async () => {
  await call('艾米', 'POST', '/user/blocks/2')
  expect((await call('老陈', 'POST', '/user/follows/1')).code).toBe('BLOCKED_BY_USER')
  const { list } = (await call<{ list: { id: number }[] }>('艾米', 'GET', '/user/1/follows')).data
  expect(list.map(({ id }) => id)).not.toContain(2)
})

it('signs users in on pages of its own site only', async () => {
  const ask = (targetUrl: string) => call('艾米', 'POST', '/webview-auth/ticket', { targetUrl })
  const urls = [
    'https://www.pawlyra.example/a',
    'https://pawlyra.example.evil.test/',
    'https://evil.test/?pawlyra.example/',
    'http://pawlyra.example/',
  ]
  expect(await codes(urls.map(ask))).toEqual(['OK', ...Array(3).fill('UNTRUSTED_TARGET')])
})
