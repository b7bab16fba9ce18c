import { expect, it } from 'vitest'

import { call } from '../../../test/backend'
import { refusal, startApp } from '../../../test/start-app'

it('ends a block after a question, and keeps who could not be let go', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const unblockLast = async () => {
    await app.tap('取消拉黑')
    expect(app.sees('确定取消拉黑 该用户 吗？')).toBe(true)
    await app.tap('确定')
    await app.wait(300)
  }
  const rows = () => app.seen('星期犬代购（加我私聊）', '匿名用户')

  app.answer('DELETE /user/blocks/*', () => refusal(500, 'INTERNAL_ERROR', '稍后再来'))
  await unblockLast()
  await app.tap('知道了')
  await app.wait(300)
  expect(rows()).toEqual({ '星期犬代购（加我私聊）': true, 匿名用户: true })

  app.answer('DELETE /user/blocks/*', (_, own) => own())
  await unblockLast()
  expect({ ...rows(), ...app.seen('已取消拉黑') }).toEqual({ '星期犬代购（加我私聊）': true, 匿名用户: false, 已取消拉黑: true })
})

it('lists for everybody their own', async () => {
  await call('老陈', 'POST', '/user/blocks/5')
  const { data } = await call('老陈', 'GET', '/user/blocks')
  expect(data).toMatchObject({ users: [{ id: 5, nickname: 'Kiki' }], pagination: { page: 1, pages: 1 } })
})

it('lets go also of somebody on the second page, after a first one that failed', async () => {
  const users = Array.from({ length: 21 }, (_, index) => ({ id: 101 + index, nickname: `第${index + 1}位` }))
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/setting/block-list',
    answers: { 'GET /user/blocks': () => new Error('offline') },
  })
  app.answer('GET /user/blocks', ({ query: { page, limit } }) => ({
    users: users.slice((Number(page) - 1) * Number(limit), Number(page) * Number(limit)),
    pagination: { page: Number(page), pages: 2 },
  }))
  app.answer('DELETE /user/blocks/*', () => null)
  await app.tap('重新加载')
  await app.tap('加载更多')
  await app.tap('取消拉黑')
  expect(app.sees('确定取消拉黑 第21位 吗？')).toBe(true)
  await app.tap('确定')
  await app.wait(300)
  expect([app.requests('DELETE').map(({ path }) => path), app.sees('第21位')]).toEqual([['/user/blocks/121'], false])
})
