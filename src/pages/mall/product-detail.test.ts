import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

it('loads on a further try, and sells the pack and the pieces that were chosen', async () => {
  const lost = () => refusal(500, 'INTERNAL_ERROR', '稍后再来')
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/product-detail?id=107', answers: { 'GET /products/107': lost } })
  await app.tap('知道了')
  await app.wait(400)
  app.answer('GET /products/107', (_, own) => own())
  await app.tap('重新加载')

  await app.tap('6 罐')
  await app.type('数量', '40')
  app.find('数量', 'input').dispatchEvent(new Event('change'))
  await app.settle()
  await app.tap('加入购物车')
  const { call } = await import('../../../test/backend')
  const { data } = await call<{ cartItems: object[] }>('艾米', 'GET', '/cart')
  expect(data.cartItems[0]).toMatchObject({ quantity: 40, product: { id: 107 }, spec: { spec_value: '6 罐' } })

  // Only 18 are left of the big box.
  await app.tap('24 罐')
  await app.tap('减少')
  await app.tap('立即购买')
  expect(app.seen('数量：24 罐', 'x17', '合计：¥3553.00')).toEqual({ '数量：24 罐': true, x17: true, '合计：¥3553.00': true })
})

it('takes favourites back, at the product and in their list', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/product-detail?id=101' })
  await app.tap('已收藏')
  expect(app.seen('已取消收藏', '已收藏')).toEqual({ 已取消收藏: true, 已收藏: false })
  await app.go('/pages/mall/favorite-products')
  await app.tap('取消收藏 三层猫爬架')
  const { call } = await import('../../../test/backend')
  const { data } = await call<{ products: { id: number }[] }>('艾米', 'GET', '/product-favorites')
  expect(data.products.map(({ id }) => id)).toEqual([124, 122])
})

it('knows what is in the cart now, nothing of it after a sign-out, and leads who wants to buy to the sign-in', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/product-detail?id=108' })
  const { clearSession } = await import('@/utils/api/session')
  await app.tap('购物车 7')
  const { call } = await import('../../../test/backend')
  await call('艾米', 'DELETE', '/cart/3')
  await app.back()
  app.find('购物车 4', 'button')
  app.answer('GET /cart/count', () => new Error('offline'))
  await app.go('/pages/mall/cart')
  await app.back()
  app.find('购物车 4', 'button')
  await clearSession()
  await app.settle()
  expect(app.find('购物车', 'button').getAttribute('aria-label')).toBe('购物车')
  await app.tap('加入购物车')
  expect([app.route(), app.requests('POST', '/cart/add')]).toEqual(['pages/login/index', []])
})
