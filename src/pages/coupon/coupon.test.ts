import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'
import { formatAmount, infoText, thresholdText } from './coupons'

it('says what a coupon is worth', () => {
  const faces = [
    { type: 'discount', discount: 8 },
    { type: 'discount', discount: 8.5 },
    { discount: 20 },
    { discount: 12.5 },
    { type: 'free' },
    undefined,
  ]
  expect(faces.map(face => formatAmount(face))).toEqual(['8折', '8.5折', '¥20', '¥12.50', '免费', '¥0'])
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
