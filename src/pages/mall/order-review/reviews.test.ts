import { expect, it } from 'vitest'

import { startApp } from '../../../../test/start-app'

it('has reviewed an order when only the answers were lost', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-review?orderId=5005' })
  app.answer('POST /product-order-reviews', (_, own) => own().then(() => new Error('the line breaks')))
  await app.tap('提交评价')
  expect(app.seen('评价成功', '提交失败')).toEqual({ 评价成功: true, 提交失败: false })
  await app.wait(1500)
  expect(app.route()).toBe('pages/mall/order-list')
})
