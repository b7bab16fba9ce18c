import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

it('pays once, and tells the cancelled payment from the failed one', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/pay-method?orderId=5001' })
  expect(app.seen('269.00', '支付剩余时间')).toEqual({ '269.00': true, 支付剩余时间: true })
  await app.tap('立即支付')
  await app.tap('取消支付')
  expect(app.sees('支付已取消')).toBe(true)
  await app.tap('微信支付')
  const pay = app.find('立即支付', 'button')
  pay.click()
  pay.click()
  await app.settle()
  await app.tap('确认支付')
  expect(app.requests('POST', '/product-orders/5001/wechat-params')).toHaveLength(1)
  await app.wait(400)
  expect([app.route(), app.sees('您的订单已提交，我们将尽快为您处理')]).toEqual(['pages/mall/order-success', true])
})

it('asks for no money who has gone back meanwhile', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart' })
  await app.go('/pages/mall/pay-method?orderId=5001')
  const slow = app.hold('POST /product-orders/5001/alipay-params')
  await app.tap('立即支付')
  await slow.arrived
  await app.back()
  slow.release()
  await app.settle()
  expect([app.route(), app.sees('确认支付')]).toEqual(['pages/mall/cart', false])
})

it.each([
  ['/pages/mall/pay-method?orderId=5001', 'GET /product-orders/5001'],
  ['/pages/vip/pay-method?planKey=year', 'GET /vip/pricing'],
])('says nothing more of a payment that was left while it loaded: %s', async (page, call) => {
  for (const cut of [undefined, new Error('the line is cut')]) {
    const app = await startApp({ signedIn: '艾米', open: '/pages/mall/index' })
    app.phone.payment!.channels = async () => []
    let answer = () => {}
    const slow = new Promise<void>(resolve => (answer = resolve))
    app.answer(call, (_, own) => slow.then<unknown>(() => cut ?? own()))
    await app.go(page)
    await app.back()
    answer()
    await app.settle()
    expect(document.querySelector('[role="alert"]')?.textContent).toBeUndefined()
  }
})

it('leaves in peace whose session ended at the payment', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/index' })
  await app.go('/pages/mall/pay-method?orderId=5001')
  app.answer('POST /product-orders/5001/alipay-params', () => refusal(401, 'UNAUTHORIZED'))
  app.answer('POST /user/token/refresh', () => refusal(401, 'SESSION_EXPIRED'))
  await app.tap('立即支付')
  expect(app.sees('登录已失效，请重新登录')).toBe(true)
  await app.wait(2000)
  expect(app.route()).toBe('pages/login/index')
  await app.back()
  await app.wait(2000)
  expect(app.route()).toBe('pages/mall/index')
})

it('pays in the way that was tapped, also while the ways are still being checked', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const payment = app.phone.payment!
  const { channels } = payment
  let answer = () => {}
  const asked = new Promise<void>(resolve => (answer = resolve))
  payment.channels = () => asked.then(() => channels!())
  await app.go('/pages/mall/pay-method?orderId=5001')
  await app.tap('微信支付')
  answer()
  await app.settle()
  expect(app.find('微信支付', 'button').getAttribute('aria-checked')).toBe('true')
})

it('goes on to where the order stands after a payment that failed or whose answer was lost', async () => {
  const cut = new Error('the line is cut')
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/pay-method?orderId=5001' })
  const asked = () => app.requests('GET', '/product-orders/5001').length
  app.answer('GET /product-orders/5001', () => cut)
  app.answer('POST /payment-providers/trades/*/paid', async (_, own) => {
    await own()
    throw cut
  })
  await app.tap('立即支付')
  // Nobody asks while a payment runs.
  const before = asked()
  dispatchEvent(new Event('online'))
  await app.settle()
  expect(asked()).toBe(before)
  let answer = () => {}
  app.answer('GET /product-orders/5001', () => new Promise(resolve => (answer = () => resolve(cut))))
  await app.tap('确认支付')
  // Whoever reads of a failure meanwhile pays twice.
  expect(app.sees('支付失败')).toBe(false)
  answer()
  await app.settle()
  expect(app.seen('支付结果确认中，请稍后查看', '支付失败')).toEqual({ '支付结果确认中，请稍后查看': true, 支付失败: false })
  for (const nothing of [cut, {}]) {
    app.answer('GET /product-orders/5001', () => nothing)
    dispatchEvent(new Event('online'))
    await app.settle()
    expect(app.seen('支付剩余时间', '网络错误')).toEqual({ 支付剩余时间: true, 网络错误: false })
  }
  app.answer('GET /product-orders/5001', (_, own) => own())
  dispatchEvent(new Event('online'))
  dispatchEvent(new Event('online'))
  await app.wait(400)
  expect([app.route(), app.modules.phone.openPages().length]).toEqual(['pages/mall/order-success', 1])

  const late = await startApp({ signedIn: '艾米', open: '/pages/mall/pay-method?orderId=5001' })
  await late.tap('立即支付')
  await late.wait(31 * 60_000)
  await late.tap('确认支付')
  await late.wait(0)
  expect([late.route(), late.sees('已取消')]).toEqual(['pages/mall/order-detail', true])
})

it('says that nothing was paid, and why, also when nobody can say how the order stands', async () => {
  const cut = new Error('the line is cut')
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/pay-method?orderId=5001' })
  app.answer('POST /payment-providers/trades/*/paid', () => cut)
  for (const step of ['立即支付', '确认支付']) await app.tap(step)
  expect(app.sees('支付失败，请稍后再试')).toBe(true)
  app.answer('POST /product-orders/5001/alipay-params', () => refusal(409, 'WECHAT_ORDER_PARAM_CONFLICT'))
  app.answer('GET /product-orders/5001', () => cut)
  await app.tap('立即支付')
  expect(app.seen('该订单支付参数已失效，请取消后重新下单', '支付结果确认中')).toEqual({
    '该订单支付参数已失效，请取消后重新下单': true,
    支付结果确认中: false,
  })
})

it('leads away from an order that is gone, and asks again which ways to pay are ready', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart' })
  // The phone's clock is an hour slow.
  app.answer('GET /product-orders/5001', () => ({ order: { status: 'pending_payment', create_time: '2026-03-10 11:00:00' } }))
  await app.go('/pages/mall/pay-method?orderId=5001')
  expect(app.sees('支付剩余时间 30:00')).toBe(true)
  await app.tap('微信支付')
  await app.tap('立即支付')
  await app.tap('未安装应用')
  expect([app.sees('请先安装并登录微信后再试'), (app.find('立即支付', 'button') as HTMLButtonElement).disabled]).toEqual([true, true])
  const { raiseVisibility } = await import('@/phone/browser/lifecycle')
  raiseVisibility(false)
  raiseVisibility(true)
  await app.settle()
  expect(app.find('微信支付', 'button').getAttribute('aria-checked')).toBe('true')
  app.answer('POST /product-orders/5001/wechat-params', () => refusal(404, 'ORDER_NOT_FOUND'))
  app.answer('GET /product-orders/5001', () => ({}))
  await app.tap('立即支付')
  await app.wait(1)
  expect(app.sees('订单不存在')).toBe(true)
  await app.wait(1000)
  expect(app.route()).toBe('pages/mall/cart')
})

it('takes no money for an order that is paid or cancelled', async () => {
  for (const [id, page] of [
    [5002, 'pages/mall/order-success'],
    [5006, 'pages/mall/order-detail'],
  ] as const) {
    const app = await startApp({ signedIn: '艾米', open: `/pages/mall/pay-method?orderId=${id}` })
    expect(app.sees('立即支付')).toBe(false)
    await app.wait(700)
    expect(app.route()).toBe(page)
  }
})

it('pays in a mini-program with what its own payment reads', async () => {
  const app = await startApp({ phone: 'miniprogram' })
  await app.signInAnew('13800000001')
  await app.go('/pages/mall/pay-method?orderId=5001')
  for (const step of ['立即支付', '确认支付']) await app.tap(step)
  await app.wait(400)
  const [sent] = app.requests('POST', '/product-orders/5001/wechat-params')
  expect([sent!.body, app.route()]).toEqual([{ payScene: 'jsapi', sourcePlatform: 'miniapp' }, 'pages/mall/order-success'])
})
