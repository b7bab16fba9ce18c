import { expect, it, vi } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

it.each([
  ['a busy backend', () => refusal(503, 'BUSY', '稍后再来')],
  ['too many requests', () => refusal(429, 'TOO_MANY_REQUESTS', '稍后再来')],
  ['a firewall', () => new Response('<html>', { status: 403 })],
  ['a cut line', () => new Error('the line is cut')],
])('never loses what Apple was paid for: %s', async (_, noVerdict) => {
  const app = await startApp({
    phone: 'ios',
    signedIn: '老陈',
    open: '/pages/vip/index',
    answers: { 'POST /vip/orders/apple/verify': noVerdict },
  })
  const buy = async () => {
    await app.tap('立即开通')
    await app.wait(300)
  }
  await buy()
  await app.tap('同意并继续')
  await app.wait(300)
  await app.tap('确认支付')
  await app.wait(21_000)
  expect(app.seen('支付结果确认中，请稍后查看', '会员状态未同步', '暂未开通 VIP')).toEqual({
    '支付结果确认中，请稍后查看': true,
    会员状态未同步: true,
    '暂未开通 VIP': false,
  })
  // Without a verdict nothing new is bought.
  await buy()
  expect(app.requests('POST', '/vip/orders/apple')).toHaveLength(1)
  expect(app.sees('确认支付')).toBe(false)

  const later = await app.restart({ open: '/pages/user/index', answers: { 'POST /vip/orders/apple/verify': noVerdict } })
  await later.wait(100)
  expect(later.sees('开通 VIP')).toBe(true)
  later.answer('POST /vip/orders/apple/verify', (_request, own) => own())
  dispatchEvent(new Event('online'))
  await later.settle()
  expect(later.sees('开通 VIP')).toBe(false)
  await later.go('/pages/vip/index')
  expect(later.seen('已开通 季卡会员', '当前套餐已订阅')).toEqual({ '已开通 季卡会员': true, 当前套餐已订阅: true })
  expect(later.requests('POST', '/vip/orders/apple')).toHaveLength(0)
})

it('tells of a payment that the backend refuses, and sells again', async () => {
  const answers = { 'POST /vip/orders/apple/verify': () => refusal(400, 'APPLE_TRANSACTION_INVALID', '苹果交易凭证无效') }
  const app = await startApp({ phone: 'ios', signedIn: '老陈', open: '/pages/vip/index', answers })
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  await app.tap('确认支付')
  expect(app.seen('苹果交易凭证无效', '暂未开通 VIP')).toEqual({ 苹果交易凭证无效: true, '暂未开通 VIP': true })
  await app.tap('知道了')
  await app.wait(400)
  await app.tap('立即开通')
  expect(app.sees('确认支付')).toBe(true)
})

it('speaks of no payment when the session ended before it', async () => {
  const app = await startApp({ phone: 'ios', signedIn: '老陈', open: '/pages/vip/index' })
  app.answer('POST /vip/orders/apple', () => refusal(401, 'UNAUTHORIZED'))
  app.answer('POST /user/token/refresh', () => refusal(401, 'SESSION_EXPIRED'))
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  expect(app.sees('登录已失效，请重新登录')).toBe(true)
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
  expect(harmony.seen('当前平台暂未开放 VIP', '请前往安卓App、苹果App查看开通')).toEqual({
    '当前平台暂未开放 VIP': true,
    '请前往安卓App、苹果App查看开通': true,
  })
})

it('sells a member nothing where it has no way to pay', async () => {
  const app = await startApp({
    phone: 'harmony',
    signedIn: '小满',
    open: '/pages/vip/index',
    answers: {
      'GET /vip/pricing': () => ({ plans: [{ key: 'quarter' }], pagePlatforms: ['harmony'] }),
      'GET /vip/status': () => ({ isVip: true, planKey: 'quarter' }),
    },
  })
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  expect(app.seen('暂不支持该平台', '开通成功')).toEqual({ 暂不支持该平台: true, 开通成功: false })
})

it('sells nothing as long as the service cannot say who is a member', async () => {
  const cut = new Error('the line is cut')
  const own = (_: unknown, ask: () => Promise<Response>) => ask()
  const app = await startApp({ signedIn: '小满', open: '/pages/vip/index', answers: { 'GET /vip/status': () => cut } })
  expect(app.seen('会员状态未同步', '暂未开通 VIP')).toEqual({ 会员状态未同步: true, '暂未开通 VIP': false })
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  expect([app.route(), app.sees('会员状态同步失败，请稍后重试')]).toEqual(['pages/vip/index', true])

  app.answer('GET /vip/status', own)
  await app.tap('重新同步')
  expect(app.sees('暂未开通 VIP')).toBe(true)
  await app.tap('立即开通')
  app.answer('POST /payment-providers/trades/*/paid', async (_, ask) => {
    await ask()
    app.answer('GET /vip/status', () => cut)
    throw cut
  })
  for (const pay of ['立即支付', '确认支付']) await app.tap(pay)
  expect(app.sees('支付结果确认中，请稍后查看')).toBe(true)
  await app.tap('立即支付')
  expect(app.seen('支付结果确认中，请稍后查看', '开通失败')).toEqual({ '支付结果确认中，请稍后查看': true, 开通失败: false })
  expect([app.route(), app.requests('POST', '/vip/orders/alipay').length]).toEqual(['pages/vip/pay-method', 1])

  app.answer('GET /vip/status', own)
  dispatchEvent(new Event('online'))
  await app.settle()
  expect(app.sees('开通成功')).toBe(true)
  await app.wait(1000)
  expect([app.route(), app.sees('已开通 季卡会员')]).toEqual(['pages/vip/index', true])
  expect(app.requests('POST', '/vip/orders/alipay')).toHaveLength(1)

  // A failed read leaves a member what they are, until the line is back.
  app.answer('GET /vip/status', () => cut)
  await app.go('/pages/mall/index')
  await app.back()
  expect(app.seen('已开通 季卡会员', '当前还剩 90 天', '重新同步')).toEqual({
    '已开通 季卡会员': true,
    '当前还剩 90 天': true,
    重新同步: true,
  })
  const longer = { isVip: true, planKey: 'quarter', planLabel: '季卡会员', expireTime: '2026-09-06T10:00:00', remainingDays: 180 }
  app.answer('GET /vip/status', () => longer)
  await app.tap('立即开通')
  expect([app.route(), app.sees('会员已生效，无需重复开通')]).toEqual(['pages/vip/index', true])
  app.answer('GET /vip/status', () => cut)
  await app.tap('立即开通')
  app.answer('GET /vip/status', () => ({ ...longer, remainingDays: 179 }))
  dispatchEvent(new Event('online'))
  await app.settle()
  expect(app.seen('当前还剩 179 天', '重新同步')).toEqual({ '当前还剩 179 天': true, 重新同步: false })
})

it("leads to the store's subscriptions, with the phone's opener or without", async () => {
  const app = await startApp({
    phone: 'ios',
    signedIn: '小满',
    open: '/pages/vip/index',
    answers: { 'GET /vip/status': () => ({ provider: 'apple' }) },
  })
  const opened: string[] = []
  app.phone.runtime!.openUrl = async url => void opened.push(url)
  await app.tap('管理订阅')
  app.phone.runtime = undefined
  vi.spyOn(location, 'assign').mockImplementation(url => void opened.push(String(url)))
  await app.tap('管理订阅')
  expect(opened).toEqual(['itms-apps://apps.apple.com/account/subscriptions', 'https://apps.apple.com/account/subscriptions'])
})

it('leads nobody to the payment who has gone back meanwhile', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/mall/index' })
  await app.go('/pages/vip/index')
  const slow = app.hold('GET /vip/status')
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  await slow.arrived
  await app.back()
  slow.release()
  await app.settle()
  expect(app.route()).toBe('pages/mall/index')
})

/** The backend's own answer with other plans. */
const repriced = (change: (plan: Record<string, unknown>) => object) => async (_: unknown, own: () => Promise<Response>) => {
  const { data } = (await (await own()).json()) as { data: { plans: Record<string, unknown>[] } }
  return { ...data, plans: data.plans.map(change) }
}

it('sells the plan that was tapped, at the price of today, in the way that was chosen', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/mall/index' })
  const status = app.hold('GET /vip/status')
  await app.go('/pages/vip/index')
  await app.tap('月卡')
  status.release()
  await app.settle()
  expect(app.seen('¥39元 / 3个月', '立即开通 · ¥15 / 月')).toEqual({ '¥39元 / 3个月': true, '立即开通 · ¥15 / 月': true })
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('稍后再说')
  await app.wait(300)
  expect(app.route()).toBe('pages/vip/index')

  app.answer(
    'GET /vip/pricing',
    repriced(plan => ({ ...plan, price: Number(plan.price) + 3 })),
  )
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  expect(app.seen('¥18.00', '¥15.00')).toEqual({ '¥18.00': true, '¥15.00': false })
  for (const step of ['微信支付', '立即支付', '确认支付']) await app.tap(step)
  expect(app.requests('POST', '/vip/orders/*').map(({ path, body }) => [path, body])).toEqual([
    ['/vip/orders/wechat', { planKey: 'month', payScene: 'app', sourcePlatform: 'android' }],
  ])
  await app.wait(1000)
  expect(app.seen('已开通 月卡会员', '有效期至 2026-04-09')).toEqual({ '已开通 月卡会员': true, '有效期至 2026-04-09': true })
})

it('offers on iOS nothing that runs already, is booked, or that the store does not sell', async () => {
  const apple = { isVip: true, planKey: 'year', isSubscription: true, provider: 'apple', expireTime: '2026-09-06T10:00:00' }
  const cases = [
    [apple, '年卡', '当前套餐已订阅'],
    [{ ...apple, pendingChange: true, nextPlanKey: 'month' }, '月卡', '续期后生效'],
    [apple, '季卡', '该套餐暂不支持'],
  ] as const
  const app = await startApp({ phone: 'ios', signedIn: '小满', open: '/pages/mall/index' })
  app.answer(
    'GET /vip/pricing',
    repriced(plan => ({ ...plan, appleProductId: plan.key === 'quarter' ? null : plan.appleProductId })),
  )
  for (const [status, plan, text] of cases) {
    app.answer('GET /vip/status', () => status)
    await app.go('/pages/vip/index')
    // The member's own plan is chosen beforehand.
    if (plan !== '年卡') await app.tap(plan)
    expect((app.find(text, 'button') as HTMLButtonElement).disabled, text).toBe(true)
    await app.back()
  }

  // Whoever subscribed elsewhere would pay twice.
  app.answer('GET /vip/status', () => ({ ...apple, provider: 'wechat' }))
  await app.go('/pages/vip/index')
  await app.tap('月卡')
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  expect([app.sees('当前账号已在其他平台开通VIP，请在原平台管理续订'), app.requests('POST', '/vip/orders/apple')]).toEqual([true, []])
})

it('books another plan with Apple, which follows the one that runs', async () => {
  const month = { isVip: true, planKey: 'month', isSubscription: true, provider: 'apple', expireTime: '2026-03-20T10:00:00' }
  const answers = { 'GET /vip/status': () => month }
  const app = await startApp({ phone: 'ios', signedIn: '小满', open: '/pages/vip/index', answers })
  await app.tap('季卡')
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  await app.tap('取消支付')
  expect(app.sees('支付已取消')).toBe(true)

  await app.tap('年卡')
  await app.tap('立即开通')
  expect(app.sees('app.pawlyra.vip.year')).toBe(true)
  await app.tap('确认支付')
  const body = app.requests('POST', '/vip/orders/apple/verify')[0]!.body as Record<string, string>
  expect(body).toEqual({
    orderNo: expect.stringMatching(/^VIP/),
    transactionId: expect.stringMatching(/./),
    originalTransactionId: body.transactionId,
    signedTransactionInfo: expect.stringContaining(body.transactionId!),
    receiptData: '',
  })
  await app.wait(21_000)
  expect(app.seen('已提交变更，下次续期生效', '开通成功')).toEqual({ '已提交变更，下次续期生效': true, 开通成功: false })
})

it('keeps what one user has paid Apple for from the next one on the phone', async () => {
  const cut = () => new Error('the line is cut')
  const app = await startApp({
    phone: 'ios',
    signedIn: '老陈',
    open: '/pages/vip/index',
    answers: { 'POST /vip/orders/apple/verify': cut },
  })
  await app.tap('立即开通')
  await app.wait(300)
  await app.tap('同意并继续')
  await app.wait(300)
  await app.tap('确认支付')
  await app.wait(21_000)
  const tried = app.requests('POST', '/vip/orders/apple/verify').length
  app.answer('POST /vip/orders/apple/verify', (_, own) => own())
  await app.signInAnew('13800000003')
  await app.go('/pages/vip/index')
  expect([app.requests('POST', '/vip/orders/apple/verify').length, app.sees('暂未开通 VIP')]).toEqual([tried, true])
  await app.signInAnew('13800000002')
  await app.go('/pages/vip/index')
  expect(app.sees('已开通 季卡会员')).toBe(true)
})

it('sells nothing outside of WeChat that is sold only there', async () => {
  const answers = { 'GET /vip/pricing': () => ({ plans: [{ key: 'month', price: 15 }], wechatOnly: true }) }
  const app = await startApp({ signedIn: '小满', open: '/pages/vip/index', answers })
  expect(app.seen('VIP 开通仅支持微信小程序', '立即开通')).toEqual({ 'VIP 开通仅支持微信小程序': true, 立即开通: false })
})
