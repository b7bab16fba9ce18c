import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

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

  for (const lost of [new Error('the line breaks'), new Response('', { status: 504 })]) {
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
