import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../../test/start-app'

it('has reviewed an order when only the answers were lost', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-review?orderId=5005' })
  app.answer('POST /product-order-reviews', (_, own) => own().then(() => new Error('the line breaks')))
  await app.tap('提交评价')
  expect(app.seen('评价成功', '提交失败')).toEqual({ 评价成功: true, 提交失败: false })
  await app.wait(1500)
  expect(app.route()).toBe('pages/mall/order-list')
})

it('reviews each item once, also when one of them failed', async () => {
  let calls = 0
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/mall/order-review?orderId=5005',
    answers: { 'POST /product-order-reviews': (_, own) => ((calls += 1) === 2 ? refusal(502, 'BAD_GATEWAY', '稍后再来') : own()) },
  })
  await app.type('分享您的使用体验，帮助更多用户选择', '吃得慢多了')
  await app.tap('提交评价')
  await app.tap('知道了')
  await app.wait(400)
  expect(app.seen('已评价', '提交评价')).toEqual({ 已评价: true, 提交评价: true })
  expect((app.find('分享您的使用体验，帮助更多用户选择', 'textarea') as HTMLTextAreaElement).value).toBe('吃得慢多了')
  await app.tap('提交评价')
  const items = app.requests('POST', '/product-order-reviews').map(({ body }) => (body as { order_item_id: number }).order_item_id)
  expect(new Set(items).size).toBe(2)
  expect([items.length, items[2]]).toEqual([3, items[1]])
  expect(app.sees('评价成功')).toBe(true)
})

it('sends to each product its own review, and no name with an anonymous one', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-review?orderId=5005' })
  // Of what stands there twice the last one is tapped: the bowl's.
  await app.tap('2 星')
  for (const tag of ['物流较慢', '包装粗糙']) await app.tap(tag)
  await app.type('分享您的使用体验，帮助更多用户选择', '磕了个口')
  await app.tap('匿名评价')
  await app.tap('提交评价')
  const [leash, bowl] = app.requests('POST', '/product-order-reviews').map(({ body }) => body)
  expect(leash).toMatchObject({ rating: 5, content: '', tags: [], is_anonymous: false })
  expect(bowl).toMatchObject({ rating: 2, content: '磕了个口', tags: ['物流较慢', '包装粗糙'], is_anonymous: true })
  const { call } = await import('../../../../test/backend')
  const { data } = await call<{ reviews: object[] }>('', 'GET', '/product-order-reviews/product/113')
  expect(data.reviews[0]).toMatchObject({ content: '磕了个口', user: { nickname: '匿名用户' } })
})
