import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('shows at once what was done to an order, also when it can’t be read again', async () => {
  const cut = () => new Error('the line is cut')
  const cases = [
    ['/pages/mall/order-list?status=pending_payment', 'GET /product-orders', '取消订单', '取消成功', '已取消'],
    ['/pages/mall/order-detail?id=5003', 'GET /product-orders/5003', '确认收货', '确认成功', '已收货'],
    ['/pages/mall/order-detail?id=5003', 'GET /product-orders/5003/express', '确认收货', '确认成功', '已收货'],
  ] as const
  for (const [open, call, button, told, status] of cases) {
    const app = await startApp({ signedIn: '艾米', open })
    app.answer(call, cut)
    await app.tap(button)
    await app.tap('确定')
    await app.wait(400)
    const seen = { [told]: true, [status]: true, [button]: false, 加载失败: false, 网络错误: false }
    expect(app.seen(...Object.keys(seen)), open).toEqual(seen)
  }
})

it.each([
  ['/pages/mall/cart', '删除 豆腐猫砂 绿茶味', 'DELETE', '/cart/3', '购物车里没有这件商品'],
  ['/pages/mall/order-list?status=pending_payment', '取消订单', 'PUT', '/product-orders/5001/cancel', '订单已经取消了'],
  ['/pages/mall/order-detail?id=5001', '取消订单', 'PUT', '/product-orders/5001/cancel', '订单已经取消了'],
  ['/pages/mall/order-detail?id=5003', '确认收货', 'PUT', '/product-orders/5003/receive', '订单已经确认收货了'],
])('shows in %s what another phone has done already', async (open, button, method, path, told) => {
  const app = await startApp({ signedIn: '艾米', open })
  const { call } = await import('../../../test/backend')
  await call('艾米', method, path)
  await app.tap(button)
  await app.tap('确定')
  await app.wait(400)
  expect(app.sees(told)).toBe(true)
  await app.tap('知道了')
  await app.wait(400)
  expect(() => app.find(button, 'button')).toThrow('is not on the screen')
})

it('leads to the review after a receipt, unless the list was left', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-list?status=delivered' })
  await app.tap('确认收货')
  await app.tap('确定')
  await app.wait(400)
  await app.go('/pages/mall/index')
  await app.wait(2000)
  expect(app.route()).toBe('pages/mall/index')
  await app.back()
  await app.wait(2000)
  expect(app.route()).toBe('pages/mall/order-list')
  await app.tap('确认收货')
  await app.tap('确定')
  await app.wait(2000)
  expect(app.route()).toBe('pages/mall/order-review')
})

it('leads nobody away who confirms the next receipt already', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-list?status=delivered' })
  await app.tap('确认收货')
  await app.tap('确定')
  await app.wait(400)
  await app.tap('确认收货')
  await app.wait(2000)
  expect(app.route()).toBe('pages/mall/order-list')
})

it('says of a paid order that the money comes back', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-list?status=pending_delivery' })
  await app.tap('取消订单')
  expect(app.sees('订单已支付，取消后将自动退款')).toBe(true)
  await app.tap('确定')
  await app.wait(400)
  expect(app.sees('取消成功')).toBe(true)
})

it('leads from an old order to the same product again', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-detail?id=5005' })
  await app.tap('再次购买')
  const { call } = await import('../../../test/backend')
  const { data } = await call<{ order: { items: { product_id: number }[] } }>('艾米', 'GET', '/product-orders/5005')
  expect(app.modules.phone.topPage()).toMatchObject({
    route: 'pages/mall/product-detail',
    query: { id: String(data.order.items[0]!.product_id) },
  })
})

it('follows a parcel on a further try, and copies the code that opens the locker', async () => {
  const cut = () => new Error('the line is cut')
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/mall/express-detail?orderId=5004',
    answers: { 'GET /product-orders/5004/express': cut },
  })
  let copied = ''
  app.phone.clipboard = { write: async text => void (copied = text) }
  app.answer('GET /product-orders/5004/express', (_, own) => own())
  await app.tap('重新查询')
  await app.tap('复制取件码')
  expect([copied, app.sees(copied)]).toEqual(['3-1-6004', true])
  await app.go('/pages/mall/order-detail?id=5004')
  expect(app.sees(copied)).toBe(true)
})
