import { expect, it } from 'vitest'

import type { VerificationRecord } from '../../src/pages/verification/record'
import { callWith } from '../../test/backend'
import { backend } from '..'
import { webSite } from '../app/web-site'

interface Data {
  token: string
  temp_id: string
  ticket: string
  verification: VerificationRecord
}

/** Somebody who sends photos of their card, and what they ask for. */
async function signIn(identifier: string) {
  const { token } = (await callWith<Data>('POST', '/user/login/password', { identifier, password: 'pawlyra123' })).data
  const ask = (path: string, body: object) => callWith<Data>('POST', `/verification/${path}`, body, token)
  async function upload(side: string) {
    const form = new FormData()
    form.append('side', side)
    form.append('file', new Blob([side], { type: 'image/png' }), 'a.png')
    const request = { method: 'POST', headers: { authorization: `Bearer ${token}` }, body: form }
    const answer = await backend.fetch(new Request('http://localhost/api/verification/ocr/upload', request))
    return ((await answer.json()) as { data: Data }).data.temp_id
  }
  return { ask, upload }
}

it("verifies nobody by somebody else's card or face", async () => {
  const [owner, other] = [await signIn('13800000002'), await signIn('13800000005')]
  const card = { front_temp_id: await owner.upload('front'), back_temp_id: await owner.upload('back') }
  expect((await other.ask('ocr', card)).code).toBe('NO_PHOTO')
  expect((await owner.ask('ocr', card)).code).toBe('OK')

  const { ticket } = (await owner.ask('bridge-ticket', { id_number: '310104199608160000' })).data
  await webSite.request('/verify/h5', { method: 'POST', body: new URLSearchParams({ ticket, result: 'passed' }) })
  expect((await other.ask('complete', { certify_id: ticket })).code).toBe('NO_CHECK')
  expect((await owner.ask('complete', { certify_id: ticket })).data.verification.status).toBe(1)
})
