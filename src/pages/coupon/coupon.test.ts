import { expect, it } from 'vitest'

import { couponValue } from '@/utils/mall/coupon'

import { refusal, startApp } from '../../../test/start-app'
import { infoText, thresholdText } from './coupons'

it('says what a coupon is worth', () => {
  const faces = [
    { type: 'discount', discount: 8 },
    { type: 'discount', discount: 8.5 },
    { discount: 20 },
    { discount: 12.5 },
    { type: 'free' },
    undefined,
  ]
  expect(faces.map(face => couponValue(face))).toEqual(['8折', '8.5折', '¥20', '¥12.50', '免费', '¥0'])
  expect([thresholdText({ min_amount: 99 }), thresholdText({}), infoText({ id: 1 })]).toEqual(['满99元可用', '无门槛', '无门槛 · --前可用'])
})

it('gives a coupon once, which then can be used', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/coupon/center' })
  await app.tap('领取')
  expect(app.seen('领取成功', '你已经领过了')).toEqual({ 领取成功: true, 你已经领过了: true })
  await app.go('/pages/coupon/index')
  expect(app.sees('周末罐头券')).toBe(true)
  await app.tap('已使用')
  expect(app.sees('暂无已使用优惠券')).toBe(true)
})

it('stays on the page that it shows when the next one does not come', async () => {
  const app = await startApp({ signedIn: '老陈' })
  const coupon = (id: number) => ({ id, coupon: { name: `第 ${id} 张` } })
  app.answer('GET /coupons/user', ({ query }) =>
    query.page === '1' ? { coupons: [coupon(1)], pagination: { total: 11, total_pages: 2 } } : refusal(500, 'NO', '稍后再来'),
  )
  await app.go('/pages/coupon/index')
  await app.tap('下一页')
  await app.tap('知道了')
  expect(app.seen('第 1 张', '1/2')).toEqual({ '第 1 张': true, '1/2': true })
  app.answer('GET /coupons/user', () => ({ coupons: [coupon(11)], pagination: { total: 11, total_pages: 2 } }))
  await app.tap('下一页')
  expect(app.seen('第 11 张', '2/2')).toEqual({ '第 11 张': true, '2/2': true })
})

it('opens another tab on its first page, and shows the last page that is left when one has emptied', async () => {
  const app = await startApp({ signedIn: '老陈' })
  const { coupons } = await import('../../../backend/mall/coupons')
  const own = coupons.find(({ userId }) => userId === 2)!
  const stored = Array.from({ length: 22 }, (_, index) => ({ ...own, id: index + 1, name: `第 ${index + 1} 张`, used: index >= 11 }))
  coupons.splice(0, coupons.length, ...stored)
  await app.go('/pages/coupon/index')
  await app.tap('下一页')
  await app.tap('已使用')
  expect(app.seen('第 12 张', '1/2')).toEqual({ '第 12 张': true, '1/2': true })

  await app.tap('未使用')
  await app.tap('下一页')
  expect(app.seen('第 11 张', '2/2')).toEqual({ '第 11 张': true, '2/2': true })
  await app.go('/pages/coupon/center')
  // On another phone.
  coupons[10]!.used = true
  await app.back()
  expect(app.seen('第 10 张', '暂无可用优惠券')).toEqual({ '第 10 张': true, 暂无可用优惠券: false })
})
