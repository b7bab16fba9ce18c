import { expect, it } from 'vitest'

import { hashText, infoRows, progressOf, variantOf } from './view'

const own = (status: string) => ({ currentSigner: { id: 1, status } })

it.each([
  [{ status: 'completed', artifactStatus: 'ready', pageImages: ['/1.png'] }, 'archived'],
  [{ status: 'completed', artifactStatus: 'ready', pageImages: [''] }, 'generating'],
  [{ status: 'completed', artifactStatus: 'failed', ...own('pending_sign') }, 'failed'],
  [{ artifactStatus: 'queued' }, 'generating'],
  [{ status: 'expired', ...own('pending_sms_confirm') }, 'pending-sign'],
  [{ status: 'expired', ...own('completed') }, 'expired'],
  [{ status: 'signing', ...own('completed') }, 'waiting'],
])('shows %j as "%s"', (agreement, variant) => expect(variantOf({ id: 1, ...agreement })).toBe(variant))

it('tells each signer where the signing stands', () => {
  const signers = [
    { id: 1, status: 'completed', slotKey: 'giver', signerName: '阿May', signedAt: '2026-03-05T09:07:00' },
    { id: 2, status: 'pending_sms_confirm', slotKey: 'adopter' },
  ]
  const read = (currentSigner: object) => progressOf({ id: 1, signers, currentSigner }).map(({ label, meta }) => `${label} ${meta}`)
  const platform = '双方确认 · 归档 等待所有签署方完成'
  expect(read(signers[1]!)).toEqual(['阿May（甲方·送养人） 已签署 · 3月5日 09:07', '我（乙方·领养人） 待确认，当前轮到你', platform])
  expect(read(signers[0]!)[1]).toBe('签署方（乙方·领养人） 等待签署中…')
  expect(progressOf({ id: 1, signers: [{ id: 3, status: 'closed' }] })[0]?.meta).toBe('未签署')
})

it('names the end of an agreement only where there is one', () => {
  const rows = (more: object) => infoRows({ id: 1, ...more }).map(([label]) => label)
  expect(rows(own('pending_sign'))).toEqual(['承诺书编号', '承诺书名称', '我的角色'])
  expect(rows({ ...own('pending_sign'), expireAt: 1 })[2]).toBe('过期时间')
  expect(rows({ ...own('completed'), status: 'expired' })[2]).toBe('失效时间')
})

it('names to each signer of a finished agreement the other one', () => {
  const signers = [
    { id: 1, slotKey: 'giver', signerName: '阿May' },
    { id: 2, slotKey: 'adopter', signerName: '老陈' },
  ]
  const finished = { id: 1, status: 'completed', artifactStatus: 'ready', pageImages: ['/1.png'], signers }
  expect(signers.map(currentSigner => infoRows({ ...finished, currentSigner })[2])).toEqual([
    ['乙方领养人', '老陈'],
    ['甲方送养人', '阿May'],
  ])
})

it.each([
  [{ contractHash: '12345678901234' }, '12345678901234'],
  [{ contractHash: ' ', pageHashes: ['123456789012345'] }, '123456...012345'],
  [{}, '--'],
])('shortens the hash of %j to "%s"', (agreement, text) => expect(hashText({ id: 1, ...agreement })).toBe(text))
