import { expect, it } from 'vitest'

import { backend } from '..'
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

it('verifies nobody with the card or the face of another', async () => {
  const { token } = (await enter('13800000005')).data
  async function send(side: string) {
    const form = new FormData()
    form.append('file', new Blob([side], { type: 'image/png' }))
    form.append('side', side)
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await backend.fetch(new Request('http://localhost/api/verification/ocr/upload', { method: 'POST', headers, body: form }))
    return ((await answer.json()) as { data: { temp_id: string } }).data.temp_id
  }
  const card = { front_temp_id: await send('front'), back_temp_id: await send('back') }
  expect((await call('老陈', 'POST', '/verification/ocr', card)).code).toBe('NO_PHOTO')
  expect((await callWith('POST', '/verification/ocr', card, token)).code).toBe('OK')

  const { ticket } = (await callWith<{ ticket: string }>('POST', '/verification/bridge-ticket', { id_number: '310104199608160000' }, token))
    .data
  await backend.fetch(
    new Request('http://www.pawlyra.example.localhost/verify/h5', {
      method: 'POST',
      body: new URLSearchParams({ ticket, result: 'passed' }),
    }),
  )
  const complete = { certify_id: ticket }
  expect((await call('老陈', 'POST', '/verification/complete', complete)).code).toBe('NO_CHECK')
  expect((await call('老陈', 'GET', '/user/info')).data.is_verified).toBe(false)
  expect((await callWith('POST', '/verification/complete', complete, token)).data).toMatchObject({ verification: { status: 1 } })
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
