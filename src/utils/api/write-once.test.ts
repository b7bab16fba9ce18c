import { expect, it, vi } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const at = '2026-03-01T08:00:00'
const address = { phone: '13800000001', province: '上海市', city: '上海市', district: '静安区', poi_name: '香樟苑', address_detail: '1号' }

/** Writes, and where the backend shows what they did. */
const writes: [string, object, string][] = [
  ['/pets/add', { name: '小二', type: '猫咪', gender: '妹妹' }, '/pets'],
  ['/pets/1005/weights', { weight: 5.5, unit: 'kg', recorded_at: at, note: '' }, '/pets/1005/weights'],
  ['/pets/1005/expenses', { amount: 12, category: 'food', subcategory: null, note: '', recorded_at: at }, '/pets/1005/expenses'],
  ['/community/posts/12/comments', { content: '好可爱' }, '/community/posts/12/comments'],
  ['/address/add', { name: '艾米', longitude: 121.4, latitude: 31.2, ...address }, '/address/list'],
  ['/adoption/posts/9001/favorite', {}, '/adoption/posts/9001'],
]

it.each(writes)('does POST %s once when its answer was lost and it is sent again', async (path, body, list) => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient } = await import('./client')
  const state = async () => JSON.stringify(await apiClient.get(list))
  const before = await state()

  for (const lost of [new Error('the line breaks'), new Response('', { status: 504 }), new Response('{"status":"succ')]) {
    app.answer(`POST ${path}`, (_, own) => own().then((): unknown => lost))
    await expect(apiClient.post(path, body)).rejects.toBeDefined()
  }
  const once = await state()
  expect(once).not.toBe(before)

  app.answer(`POST ${path}`, (_, own) => own())
  await apiClient.post(path, body)
  expect(await state()).toBe(once)
  await apiClient.post(path, body)
  expect(await state(), 'the same again after an answer is meant anew').not.toBe(once)
})

it('knows a further try also when a new token is needed first', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient } = await import('./client')
  const count = async () => (await apiClient.get<{ pets: [] }>('/pets')).pets.length
  const add = () => apiClient.post('/pets/add', { name: '小二', type: '猫咪', gender: '妹妹' })
  const before = await count()
  app.answer('POST /pets/add', (_, own) => own().then(() => new Error('the line breaks')))
  await expect(add()).rejects.toBeDefined()
  let calls = 0
  app.answer('POST /pets/add', (_, own) => ((calls += 1) === 1 ? refusal(401, 'TOKEN_EXPIRED') : own()))
  await add()
  expect([calls, await count()]).toEqual([2, before + 1])
})

it('knows a further try also when the answer came only after the session', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient } = await import('./client')
  const count = async () => (await apiClient.get<{ pets: [] }>('/pets')).pets.length
  const add = () => apiClient.post('/pets/add', { name: '小二', type: '猫咪', gender: '妹妹' })
  const before = await count()
  const { arrived, release } = app.hold('POST /pets/add')
  const late = expect(add()).rejects.toMatchObject({ code: 'SESSION_CHANGED' })
  await arrived
  await app.signInAnew('13800000001')
  release()
  await late
  await add()
  expect(await count()).toBe(before + 1)
})

it('means the same anew ten minutes after a lost answer, and at once for somebody else', async () => {
  const app = await startApp({ signedIn: '艾米', answers: { 'POST /cart/add': () => new Error('the line breaks') } })
  const { apiClient } = await import('./client')
  const add = () => expect(apiClient.post('/cart/add', { product_id: 102 })).rejects.toBeDefined()
  await add()
  vi.setSystemTime(Date.now() + 600_000)
  await add()
  await app.signInAnew('13800000002')
  await add()
  expect(new Set(app.requests('POST', '/cart/add').map(({ header }) => header.get('idempotency-key'))).size).toBe(3)
})

it.each([
  ['PUT /adoption/posts/9001/status', { status: 'paused' }, 'PUT /adoption/posts/9001/status', { status: 'active' }, '/adoption/my/posts'],
  ['POST /product-favorites', { product_id: 102 }, 'DELETE /product-favorites/102', {}, '/product-favorites'],
])('does %s %j anew once it was undone', async (write, body, undo, undoBody, list) => {
  const app = await startApp({ signedIn: '艾米' })
  const { apiClient } = await import('./client')
  const state = async () => JSON.stringify(await apiClient.get(list))
  const send = (call: string, data: object) => {
    const [method, path] = call.toLowerCase().split(' ') as ['post' | 'put' | 'delete', string]
    return apiClient[method](path, data)
  }
  app.answer(write, (_, own) => own().then(() => new Error('the line breaks')))
  await expect(send(write, body)).rejects.toBeDefined()
  app.answer(write, (_, own) => own())
  const done = await state()
  await send(undo, undoBody)
  expect((await state()) === done, 'undone').toBe(false)
  await send(write, body)
  expect((await state()) === done, 'done again').toBe(true)
})

it.each([
  ['/cart/add', 'DELETE /cart/7', true],
  ['/cart/add', 'POST /product-orders', true],
  ['/cart/add', 'POST /cart/merge', false],
  ['/pet-food-brands/1/comments', 'DELETE /pet-food-brand-comments/7', true],
  ['/diaries', 'DELETE /community/posts/7', true],
])('means a POST to %s without an answer anew after %s: %s', async (path, between, anew) => {
  const app = await startApp({ signedIn: '艾米', answers: { [`POST ${path}`]: () => new Error('the line breaks'), [between]: () => ({}) } })
  const { apiClient } = await import('./client')
  const write = () => expect(apiClient.post(path, { content: '真不错' })).rejects.toBeDefined()
  await write()
  const [method, other] = between.toLowerCase().split(' ') as ['post' | 'delete', string]
  await apiClient[method](other)
  await write()
  const [first, second] = app.requests('POST', path).map(({ header }) => header.get('idempotency-key'))
  expect(first !== second).toBe(anew)
})
