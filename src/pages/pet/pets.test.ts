import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const MILK_TEA = 1005

it('lists own and shared pets, each with what may be done with it', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/index' })
  await app.tap('面包的更多操作')
  expect([app.sees('协作管理'), app.sees('删除宠物')]).toEqual([true, false])
  await app.tap('取消')
  await app.wait(400)

  await app.tap('奶茶的更多操作')
  await app.tap('删除宠物')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  expect(app.requests('DELETE').map(({ path }) => path)).toEqual([`/pets/${MILK_TEA}`])
  expect(app.sees('奶茶')).toBe(false)
  // The selected pet was the deleted one: the next takes its place everywhere.
  expect(app.phone.storage.get('auth')).toMatchObject({ selectedPet: { name: '小灰' } })
})

it('offers to try again when the pets could not be loaded', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/index', answers: { 'GET /pets': () => new Error('offline') } })
  expect(app.sees('还没有宠物档案')).toBe(false)
  app.answer('GET /pets', () => ({ pets: [{ id: 1, name: '小白' }] }))
  await app.tap('重新加载')
  expect(app.sees('小白')).toBe(true)
})

it('never saves a pet that it could not read, and keeps what was typed when saving fails', async () => {
  const broken = await startApp({
    signedIn: '艾米',
    open: `/pages/pet/edit?id=${MILK_TEA}`,
    answers: { [`GET /pets/${MILK_TEA}`]: () => refusal(500, 'DOWN', '服务繁忙') },
  })
  expect(broken.sees('保存资料')).toBe(false)

  const app = await startApp({ signedIn: '艾米', open: `/pages/pet/edit?id=${MILK_TEA}` })
  await app.type('给它起个名字', ' 奶盖 ')
  app.answer(`PUT /pets/${MILK_TEA}`, () => refusal(500, 'DOWN', '服务繁忙'))
  await app.tap('保存资料')
  await app.wait(400)
  await app.tap('知道了')
  await app.wait(400)
  expect((app.find('给它起个名字', 'input') as HTMLInputElement).value).toBe(' 奶盖 ')
  app.answer(`PUT /pets/${MILK_TEA}`, () => ({}))
  await app.tap('保存资料')
  expect(app.requests('PUT').at(-1)?.body).toMatchObject({ name: '奶盖', type: '猫猫', breed: '橘猫', birth_date_precision: 'day' })
})

it('takes no other endpoint from the address', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/detail?id=..%2Fadoption%2Fposts%2F9' })
  expect(app.sees('未找到宠物信息')).toBe(true)
  expect(app.requests('GET').filter(({ path }) => path.includes('adoption'))).toEqual([])
})
