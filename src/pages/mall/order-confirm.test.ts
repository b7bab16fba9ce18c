import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const lost = () => refusal(502, 'BAD_GATEWAY', '稍后再来')
const draft = (items: object[], more: object = {}) => encodeURIComponent(JSON.stringify({ items, ...more }))
const confirm = (items: object[], more?: object) => `/pages/mall/order-confirm?data=${draft(items, more)}`

type App = Awaited<ReturnType<typeof startApp>>

async function closeError(app: App) {
  await app.tap('知道了')
  await app.wait(400)
}

it('sends a cut order again as the same one, and only with what is shown', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: confirm(
      [
        { product_id: 103, quantity: 1 },
        { product_id: 108, quantity: 1 },
        { product_id: 109, quantity: 1 },
      ],
      { cart_ids: [3, 9, 10] },
    ),
    answers: { 'GET /products/108': () => ({}), 'GET /products/109': () => refusal(404, 'NOT_FOUND', '商品不存在或已下架') },
  })
  await closeError(app)
  for (const unclear of [lost, () => new Response('<html>', { status: 200 })]) {
    app.answer('POST /product-orders', unclear)
    await app.tap('提交订单')
    await closeError(app)
  }
  app.answer('POST /product-orders', (_, own) => own())
  const submit = app.find('提交订单', 'button')
  submit.click()
  submit.click()
  await app.wait(50)
  const sent = app.requests('POST', '/product-orders').map(({ body }) => body as { idempotency_key: string })
  expect(sent).toHaveLength(3)
  expect(sent.slice(1)).toEqual([sent[0], sent[0]])
  expect(sent[0]).toMatchObject({
    items: [{ product_id: 103, quantity: 1 }],
    cart_ids: [3],
    coupon_id: null,
    remarks: null,
    source: 'android',
  })
  expect(app.route()).toBe('pages/mall/pay-method')
})

it('keeps after a refusal the address that is chosen by then, and none that is gone', async () => {
  const app = await startApp({ signedIn: '艾米', open: confirm([{ product_id: 103, quantity: 1 }]) })
  const book = app.hold('GET /address/list')
  app.answer('POST /product-orders', () => refusal(409, 'SOLD_OUT', '库存不足'))
  await app.tap('提交订单')
  await book.arrived
  await closeError(app)
  await app.tap('更换')
  await app.tap('7号楼1202室', '[role="dialog"] button')
  await app.wait(400)
  book.release()
  await app.settle()
  expect(app.seen('7号楼1202室', '18楼')).toEqual({ '7号楼1202室': true, '18楼': false })

  const { call } = await import('../../../test/backend')
  await call('艾米', 'DELETE', '/address/1')
  app.answer('GET /address/list', (_, own) => own())
  await app.tap('提交订单')
  await closeError(app)
  expect(app.sees('请选择收货地址')).toBe(true)
})

it('leads to the order whose answer was lost, whatever is wished for since', async () => {
  const app = await startApp({ signedIn: '艾米', open: confirm([{ product_id: 103, quantity: 1 }]) })
  const cut = () => new Error('the line is cut')
  const remark = (text: string) => app.type('给商家留言（选填）', text)
  // The first try never arrived, the second one made the order, and the third one wishes for the first again.
  app.answer('POST /product-orders', cut)
  await app.tap('提交订单')
  await remark('放门口')
  app.answer('POST /product-orders', (_, own) => own().then(cut))
  await app.tap('提交订单')
  await remark('')
  app.answer('POST /product-orders', (_, own) => own())
  await app.tap('提交订单')
  expect(app.sees('订单此前已提交，请核对')).toBe(true)
  await app.wait(800)
  expect(app.route()).toBe('pages/mall/order-detail')
  expect(app.seen('待支付', '放门口')).toEqual({ 待支付: true, 放门口: true })
})

it('asks nobody to pay who chose another address when the payment could not be opened', async () => {
  const app = await startApp({ signedIn: '艾米', open: confirm([{ product_id: 103, quantity: 1 }]) })
  const { pageTable } = await import('@/config/pages')
  delete pageTable['pages/mall/pay-method']
  await app.tap('提交订单')
  await app.tap('更换')
  await app.tap('香樟苑')
  await app.tap('提交订单')
  expect(app.sees('订单此前已提交，请核对')).toBe(true)
})

it('takes no taps while an order is made, and tells of it also when the user has gone back', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart' })
  await app.go(confirm([{ product_id: 103, quantity: 1 }]))
  const slow = app.hold('POST /product-orders')
  await app.tap('提交订单')
  await slow.arrived
  await app.wait(50_000)
  expect(app.find('提交中...', '[role="status"]')).toBeTruthy()
  await app.back()
  slow.release()
  await app.settle()
  expect([app.route(), app.sees('订单创建成功，请前往订单列表支付')]).toEqual(['pages/mall/cart', true])
})

it('reads and removes nothing but drafts, whatever the address names', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-confirm?draft_key=auth' })
  expect([app.sees('参数错误'), app.phone.storage.get('auth')]).toEqual([true, expect.objectContaining({ sessionMode: 'strict' })])
})

it('sends the order to the address that was chosen, also after the session ended meanwhile', async () => {
  const app = await startApp({ signedIn: '艾米', open: confirm([{ product_id: 103, quantity: 1 }]) })
  await app.tap('更换')
  await app.tap('香樟苑')
  await app.signInAnew('13800000001')
  await app.tap('提交订单')
  const [sent] = app.requests('POST', '/product-orders')
  expect(sent!.body).toMatchObject({ address_id: 1 })
})

it('charges for what is ticked, less the coupon, and says so wherever the order shows', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart' })
  await app.tap('选择 体内外同驱滴剂（犬用）')
  await app.tap('选择 豆腐猫砂 绿茶味')
  expect(app.seen('¥178.70', '结算(2)')).toEqual({ '¥178.70': true, '结算(2)': true })
  await app.tap('结算(2)')
  expect(app.requests('GET', '/coupons/user').at(-1)!.query).toEqual({ status: '0', scope_type: 'mall', amount: '178.7' })
  await app.tap('优惠券', 'button')
  await app.tap('商城满减券')
  await app.wait(400)
  expect(app.sees('合计：¥163.70')).toBe(true)
  await app.tap('提交订单')
  expect(app.requests('POST', '/product-orders')[0]!.body).toEqual({
    items: [
      { product_id: 104, quantity: 1, spec_id: expect.any(Number) },
      { product_id: 103, quantity: 3 },
    ],
    address_id: 2,
    coupon_id: 1,
    remarks: null,
    source: 'android',
    cart_ids: [1, 3],
    idempotency_key: expect.any(String),
  })
  expect([app.route(), app.sees('¥163.70')]).toEqual(['pages/mall/pay-method', true])
  for (const step of ['立即支付', '确认支付']) await app.tap(step)
  await app.wait(400)
  expect([app.route(), app.sees('支付金额¥163.70')]).toEqual(['pages/mall/order-success', true])
  await app.tap('查看订单')
  expect(app.seen('¥29.90x3', '商品金额¥178.70', '实付金额¥163.70')).toEqual({
    '¥29.90x3': true,
    '商品金额¥178.70': true,
    '实付金额¥163.70': true,
  })
  await app.go('/pages/mall/order-list?status=pending_delivery')
  expect(app.sees('共4件商品 实付¥163.70')).toBe(true)
})

it('orders nothing until every product has loaded, and at the full price when the coupon is spent', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: confirm([
      { product_id: 103, quantity: 3 },
      { product_id: 108, quantity: 1 },
    ]),
    answers: { 'GET /products/108': () => new Error('the line is cut') },
  })
  await app.tap('提交订单')
  expect(app.requests('POST', '/product-orders')).toEqual([])
  app.answer('GET /products/108', (_, own) => own())
  await app.tap('重新加载')
  for (const [coupon, sum] of [
    ['生日礼物', '合计：¥0.00'],
    ['不使用优惠券', '合计：¥109.60'],
    ['商城满减券', '合计：¥94.60'],
  ] as const) {
    await app.tap('优惠券', 'button')
    await app.tap(coupon)
    await app.wait(400)
    expect(app.sees(sum), coupon).toBe(true)
  }

  const { call } = await import('../../../test/backend')
  const elsewhere = { items: [{ product_id: 109, quantity: 1 }], address_id: 1, coupon_id: 1, idempotency_key: 'another phone' }
  await call('艾米', 'POST', '/product-orders', elsewhere)
  await app.tap('提交订单')
  await closeError(app)
  expect(app.sees('合计：¥109.60')).toBe(true)
  await app.tap('提交订单')
  expect([app.route(), app.sees('¥109.60')]).toEqual(['pages/mall/pay-method', true])
})
