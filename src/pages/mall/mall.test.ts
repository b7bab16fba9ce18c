import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('takes the right cards out of the favourites', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/favorite-products' })
  const hearts = ['云朵圆窝', '三层猫爬架'].map(name => app.find(`取消收藏 ${name}`, 'button'))
  for (const heart of hearts) heart.click()
  await app.settle()
  expect(app.seen('云朵圆窝', '三层猫爬架', '轻体低脂成猫粮')).toEqual({ 云朵圆窝: false, 三层猫爬架: false, 轻体低脂成猫粮: true })
})

it('tells a guest nothing of what the last user has saved', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/mall/product-detail?id=102',
    answers: { 'GET /product-favorites/check/*': () => ({ is_favorite: true }) },
  })
  const { clearSession } = await import('@/utils/api/session')
  expect(app.sees('已收藏')).toBe(true)
  await clearSession()
  await app.settle()
  expect(app.sees('已收藏')).toBe(false)
})

it('brings every page on a further try', async () => {
  const pages = [
    ['/pages/mall/index', 'GET /products', '透气猫包 双肩款'],
    ['/pages/mall/category', 'GET /product-categories', '零食罐头'],
    ['/pages/mall/search?keyword=猫砂', 'GET /products/search', '豆腐猫砂'],
    ['/pages/mall/favorite-products', 'GET /product-favorites', '三层猫爬架'],
    ['/pages/mall/cart', 'GET /cart', '豆腐猫砂'],
    ['/pages/mall/order-list', 'GET /product-orders', '老年犬记忆棉床垫'],
    ['/pages/mall/order-detail?id=5001', 'GET /product-orders/5001', '老年犬记忆棉床垫'],
    ['/pages/mall/pay-method?orderId=5001', 'GET /product-orders/5001', '支付剩余时间'],
    ['/pages/mall/order-review?orderId=5005', 'GET /product-order-reviews/order/5005/status', '慢食碗'],
    ['/pages/address/index', 'GET /address/list', '梧桐大厦'],
    ['/pages/coupon/index', 'GET /coupons/user', '商城满减券'],
    ['/pages/coupon/center', 'GET /coupons/available', '周末罐头券'],
    ['/pages/vip/index', 'GET /vip/pricing', '月卡'],
  ] as const
  const app = await startApp({ signedIn: '艾米', open: '/pages/doc/webview' })
  const seen = []
  for (const [page, call, text] of pages) {
    app.answer(call, () => new Error('the line is cut'))
    await app.go(page)
    app.answer(call, (_, own) => own())
    const before = app.sees(text)
    await app.tap('重新加载')
    seen.push([page, before, app.sees(text)])
    await app.back()
  }
  expect(seen).toEqual(pages.map(([page]) => [page, false, true]))
})
