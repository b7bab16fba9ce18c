import { expect, it } from 'vitest'

import { backend } from '..'
import type { AdoptionIntention } from '../../src/pages/adoption/intention'
import type { AdoptionPost } from '../../src/pages/adoption/post'
import type { AgreementInstance } from '../../src/utils/adoption/agreement'
import { call } from '../../test/backend'
import { conversationsOf } from '../chat/conversations'

const PHOTO = ['/uploads/scenes/cat-1.svg']

const publish = async (who = '小满', more = {}) =>
  (await call<{ post: AdoptionPost }>(who, 'POST', '/adoption/posts', { photos: PHOTO, pet_name: '团子', remark: '', ...more })).data.post

const ANSWERS = [1, 2, 3, 4].map(question_id => ({ question_id, value: question_id === 3 ? ['家人'] : '有' }))

async function apply(who: string, postId: number) {
  const { code, data } = await call<{ id: number }>(who, 'POST', `/adoption/posts/${postId}/intentions`, { answers: ANSWERS })
  return { code, id: data?.id }
}

const inbox = async (who = '小满') =>
  (await call<{ intentions: AdoptionIntention[] }>(who, 'GET', '/adoption/intentions/inbox')).data.intentions
const start = async (id: number) =>
  (await call<{ instance: AgreementInstance }>('小满', 'POST', `/adoption/intentions/${id}/agreement/start`)).data?.instance?.id

const site = (path: string, init?: RequestInit) => backend.fetch(new Request(`http://www.pawlyra.example.localhost${path}`, init))

/** As the app does it: with a ticket, through the web page. */
async function sign(who: string, instanceId: number): Promise<string> {
  const targetUrl = `https://www.pawlyra.example/agreement/sign?instanceId=${instanceId}`
  const { data } = await call<{ ticket: string }>(who, 'POST', '/webview-auth/ticket', { targetUrl })
  const page = await (await site(`/agreement/sign?instanceId=${instanceId}&ticket=${data.ticket}`)).text()
  const key = /name="key" value="([^"]+)"/.exec(page)?.[1]
  return key ? (await site('/agreement/sign', { method: 'POST', body: new URLSearchParams({ key }) })).text() : page
}

it('ends a signed adoption: the post is adopted, the others are refused, nobody takes the animal over', async () => {
  const post = await publish()
  const [ning, chen] = [(await apply('准备养猫的阿宁', post.id)).id, (await apply('老陈', post.id)).id]
  const instance = (await start(ning!))!
  expect(await start(ning!)).toBe(instance)
  expect((await call('小满', 'PUT', `/adoption/intentions/${ning}/status`, { status: 'rejected' })).code).toBe('AGREEMENT_RUNNING')
  expect((await inbox()).find(({ id }) => id === chen)).toMatchObject({ postAgreementLockedByOther: true })

  expect(await sign('准备养猫的阿宁', instance)).toContain('还没有轮到你')
  expect(await sign('老陈', instance)).toContain('没有找到这份承诺书')
  const lastNotice = (uid = '10') => conversationsOf(uid)[0]?.messages.at(-1)
  expect(await sign('小满', instance)).toContain('签署成功')
  expect(lastNotice()).toMatchObject({ type: 'action-card', body: { action: { url: `/pages/agreement/detail?id=${instance}` } } })
  expect(await sign('准备养猫的阿宁', instance)).toContain('签署成功')

  expect(lastNotice('3')).toMatchObject({ body: { action: { text: '查看承诺书' } } })

  const after = await inbox()
  expect(after.find(({ id }) => id === ning)).toMatchObject({
    status: 'accepted',
    agreement: { status: 'completed', completedSignerCount: 2 },
    post: { status: 'adopted', adopted_intention_id: ning, accepted_intention_id: ning },
  })
  expect(after.find(({ id }) => id === chen)).toMatchObject({ status: 'rejected', postAgreementLockedByOther: false })
  expect(lastNotice()).toMatchObject({ type: 'action-card', body: { action: { url: `/pages/adoption/welcome?postId=${post.id}` } } })

  const refused = await Promise.all([
    apply('豆豆妈', post.id),
    call('小满', 'PUT', `/adoption/intentions/${chen}/status`, { status: 'accepted' }),
    call('小满', 'POST', `/adoption/intentions/${chen}/agreement/start`),
    call('老陈', 'PUT', `/adoption/intentions/${chen}/confirm`),
  ])
  expect(refused.map(({ code }) => code)).toEqual(Array(4).fill('ALREADY_ADOPTED'))
})

it('lets a hand-over without an agreement end the others, keeps its record, and takes an agreement later', async () => {
  const post = await publish()
  const [ning, chen] = [(await apply('准备养猫的阿宁', post.id)).id!, (await apply('老陈', post.id)).id!]
  const instance = await start(chen)
  await call('小满', 'PUT', `/adoption/intentions/${ning}/status`, { status: 'accepted' })
  expect((await call('准备养猫的阿宁', 'PUT', `/adoption/intentions/${ning}/confirm`)).http).toBe(200)
  expect(await sign('小满', instance!)).toContain('承诺书已取消')
  expect((await inbox()).find(({ id }) => id === chen)).toMatchObject({ status: 'rejected', postAgreementLockedByOther: false })
  expect((await call('准备养猫的阿宁', 'DELETE', `/adoption/intentions/${ning}`)).code).toBe('ALREADY_ADOPTED')

  const late = await start(ning)
  for (const who of ['小满', '准备养猫的阿宁']) expect(await sign(who, late!)).toContain('签署成功')
  expect((await inbox()).find(({ id }) => id === ning)).toMatchObject({ agreement: { status: 'completed' }, post: { status: 'adopted' } })

  const archived = await call<{ soft_deleted: boolean }>('小满', 'DELETE', `/adoption/posts/${post.id}`)
  expect(archived.data.soft_deleted).toBe(true)
  const readers = await Promise.all(['小满', '准备养猫的阿宁', '老陈', ''].map(who => call(who, 'GET', `/adoption/posts/${post.id}`)))
  expect(readers.map(({ http }) => http)).toEqual([200, 200, 404, 404])
})

it('cancels a running agreement with its post', async () => {
  const post = await publish()
  const instance = await start((await apply('老陈', post.id)).id!)
  await call('小满', 'DELETE', `/adoption/posts/${post.id}`)
  const { data } = await call<{ instance: AgreementInstance }>('小满', 'GET', `/agreements/instances/${instance}`)
  expect(data.instance).toMatchObject({ status: 'cancelled', viewerCanSignNow: false, currentSigner: { status: 'closed' } })
})

it('has both sign for the same animal, whatever its giver calls it meanwhile', async () => {
  const post = await publish()
  const instance = await start((await apply('老陈', post.id)).id!)
  await sign('小满', instance!)
  await call('小满', 'PUT', `/adoption/posts/${post.id}`, { photos: PHOTO, pet_name: '汤圆' })
  expect(await sign('老陈', instance!)).toContain('“团子”')
})

it('takes no application for an animal while it is offline', async () => {
  const { id } = await publish()
  await call('小满', 'PUT', `/adoption/posts/${id}/status`, { status: 'paused' })
  expect((await apply('老陈', id)).code).toBe('POST_PAUSED')
})

it('takes an expired agreement away from its application, which locks nothing any more', async () => {
  const late = (await inbox('艾米')).find(({ post, status }) => post?.pet_name === '咖喱' && status === 'accepted')
  expect(late).toMatchObject({ postAgreementLockedByOther: false })
  expect(late?.agreement).toBeUndefined()
})

it.each([
  { what: 'an unverified giver', who: '老陈', code: 'PUBLISHER_REAL_NAME_REQUIRED', path: () => '/adoption/posts' },
  { what: 'an unverified applicant', who: '老陈', code: 'REAL_NAME_REQUIRED', path: (id: number) => `/adoption/posts/${id}/intentions` },
  { what: 'the giver as applicant', who: '小满', code: 'OWN_POST', path: (id: number) => `/adoption/posts/${id}/intentions` },
])('refuses $what', async ({ who, code, path }) => {
  const { id } = await publish('小满', { require_verified_applicants: true })
  expect((await call(who, 'POST', path(id), { answers: ANSWERS })).code).toBe(code)
})

it('shows strangers no door number', async () => {
  const place = { province: '上海市', location_name: '桂花苑', address_detail: '上海市 桂花苑3栋502', latitude: 31, longitude: 121 }
  const { id } = await publish('小满', place)
  const { data } = await call<{ post: AdoptionPost }>('老陈', 'GET', `/adoption/posts/${id}`)
  expect(data.post.location_name).toBe('桂花苑')
  expect(JSON.stringify(data)).not.toContain('502')
})

it('asks guests to sign in for more than two pages', async () => {
  const codes = await Promise.all([2, 3].map(async page => (await call('', 'GET', `/adoption/posts?page=${page}&pageSize=8`)).code))
  expect(codes).toEqual(['OK', 'ADOPTION_LOGIN_REQUIRED_FOR_MORE'])
})

/** What happens to everybody who asks. */
async function tryAll(people: string[], method: string, path: string, body?: object) {
  const codes: string[] = []
  for (const who of people) codes.push((await call(who, method, path, body)).code)
  return codes
}

it('leaves an animal and its applications to those whom they concern', async () => {
  const { id: post } = await publish()
  const { id } = await apply('老陈', post)
  const edited = { photos: ['/a.jpg'], pet_name: '我的了' }
  expect(await tryAll(['老陈', ''], 'PUT', `/adoption/posts/${post}`, edited)).toEqual(['NOT_YOURS', 'LOGIN_REQUIRED'])
  expect(await tryAll(['老陈', ''], 'DELETE', `/adoption/posts/${post}`)).toEqual(['NOT_YOURS', 'LOGIN_REQUIRED'])
  expect(await tryAll(['老陈'], 'PUT', `/adoption/posts/${post}/status`, { status: 'paused' })).toEqual(['NOT_YOURS'])

  const application = `/adoption/intentions/${id}`
  const accepted = { status: 'accepted' }
  expect(await tryAll(['Kiki', '老陈', '小满'], 'PUT', `${application}/status`, accepted)).toEqual(['NOT_FOUND', 'NOT_FOUND', 'OK'])
  expect(await tryAll(['老陈', 'Kiki'], 'POST', `${application}/agreement/start`)).toEqual(['NOT_FOUND', 'NOT_FOUND'])
  expect(await tryAll(['小满', 'Kiki'], 'DELETE', application)).toEqual(['NOT_FOUND', 'NOT_FOUND'])
  const received = async (who: string) => (await inbox(who)).some(one => one.id === id)
  expect([await received('Kiki'), await received('老陈'), await received('小满')]).toEqual([false, false, true])

  expect(await tryAll(['Kiki', '老陈'], 'PUT', `${application}/confirm`)).toEqual(['NOT_FOUND', 'OK'])
  const visit = { title: '到家一周', due_at: '2026-04-02 19:30:00' }
  expect(await tryAll(['Kiki', '老陈'], 'POST', `${application}/followups`, visit)).toEqual(['NOT_FOUND', 'NOT_FOUND'])
  const { followup } = (await call<{ followup: { id: number } }>('小满', 'POST', `${application}/followups`, visit)).data
  const path = `/adoption/followups/${followup.id}`
  expect(await tryAll(['Kiki', '小满', '老陈'], 'GET', path)).toEqual(['NOT_FOUND', 'OK', 'OK'])
  expect(await tryAll(['Kiki', '老陈'], 'PUT', `${path}/cancel`)).toEqual(['NOT_FOUND', 'NOT_FOUND'])
  expect(await tryAll(['Kiki', '小满', '老陈'], 'PUT', `${path}/submit`, { response_content: '很好' })).toEqual([
    'NOT_FOUND',
    'NOT_FOUND',
    'OK',
  ])
})

it('shows an agreement only to those who sign it', async () => {
  const { id } = await apply('Kiki', (await publish()).id)
  const instance = await start(id)
  expect(await tryAll(['老陈', '小满', 'Kiki'], 'GET', `/agreements/instances/${instance}`)).toEqual(['NOT_FOUND', 'OK', 'OK'])
  const listed = async (who: string) =>
    (await call<{ items: { id: number }[] }>(who, 'GET', '/agreements/my/instances')).data.items.some(one => one.id === instance)
  expect([await listed('老陈'), await listed('Kiki')]).toEqual([false, true])
})

it('takes no application from somebody whom the giver has blocked', async () => {
  await call('小满', 'POST', '/user/blocks/4')
  expect((await apply('林间有只猫', (await publish()).id)).code).toBe('BLOCKED_BY_USER')
})
