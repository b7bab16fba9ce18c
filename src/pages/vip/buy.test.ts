import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

it('never loses what Apple was paid for', async () => {
  const app = await startApp({
    phone: 'ios',
    signedIn: '老陈',
    open: '/pages/vip/index',
    answers: { 'POST /vip/orders/apple/verify': () => refusal(503, 'BUSY', '稍后再来') },
  })
  const buy = async () => {
    await app.tap('立即开通')
    await app.wait(300)
  }
  await buy()
  await app.tap('同意并继续')
  await app.wait(300)
  await app.tap('确认支付')
  await app.tap('知道了')
  await app.wait(400)
  // Without a verdict nothing new is bought.
  await buy()
  expect(app.requests('POST', '/vip/orders/apple')).toHaveLength(1)
  expect(app.sees('确认支付')).toBe(false)

  const later = await app.restart({ open: '/pages/vip/index' })
  await later.wait(100)
  expect(later.seen('已开通 季卡会员', '当前套餐已订阅')).toEqual({ '已开通 季卡会员': true, 当前套餐已订阅: true })
  expect(later.requests('POST', '/vip/orders/apple')).toHaveLength(0)
})

it('becomes a member on Android, and says elsewhere where to buy', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/vip/index' })
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  expect(app.seen('付款', '39.00', '季卡会员')).toEqual({ 付款: true, '39.00': true, 季卡会员: true })
  await app.tap('立即支付')
  await app.tap('确认支付')
  expect(app.sees('开通成功')).toBe(true)
  await app.wait(1000)
  expect([app.route(), app.sees('已开通 季卡会员')]).toEqual(['pages/vip/index', true])

  const harmony = await startApp({ phone: 'harmony', open: '/pages/vip/index' })
  expect(harmony.seen('当前平台暂未开放 VIP', '安卓App、苹果App、微信小程序')).toEqual({
    '当前平台暂未开放 VIP': true,
    '安卓App、苹果App、微信小程序': true,
  })
})
