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
  await closeError(app)
  expect(() => app.find(button, 'button')).toThrow('is not on the screen')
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

it.each([
  ['adds one more to a quantity that came as a text', { quantity: '2', stock: '9' }, '增加', [{ quantity: 3 }]],
  ['goes down at once to what is left', { quantity: 5, stock: 2 }, '减少', [{ quantity: 2 }]],
  ['changes nothing of what is sold out', { quantity: 5, stock: 0 }, '减少', []],
])('%s', async (_, { quantity, stock }, button, sent) => {
  const row = { id: 1, quantity, product: { id: 103, name: '猫砂', price: '12.50', stock } }
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart', answers: { 'GET /cart': () => ({ cartItems: [row] }) } })
  await app.tap(button)
  expect(app.requests('PUT', '/cart/1').map(({ body }) => body)).toEqual(sent)
})

it('opens one order page however often the cart is checked out', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/cart' })
  await app.tap('全选')
  const button = app.find('结算(4)', 'button')
  button.click()
  button.click()
  await app.settle()
  expect([app.route(), app.modules.phone.openPages().length]).toEqual(['pages/mall/order-confirm', 2])
})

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

it('reviews each item once, also when one of them failed', async () => {
  let calls = 0
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/mall/order-review?orderId=5005',
    answers: { 'POST /product-order-reviews': (_, own) => ((calls += 1) === 2 ? lost() : own()) },
  })
  await app.type('分享您的使用体验，帮助更多用户选择', '吃得慢多了')
  await app.tap('提交评价')
  await closeError(app)
  expect(app.seen('已评价', '提交评价')).toEqual({ 已评价: true, 提交评价: true })
  expect((app.find('分享您的使用体验，帮助更多用户选择', 'textarea') as HTMLTextAreaElement).value).toBe('吃得慢多了')
  await app.tap('提交评价')
  const items = app.requests('POST', '/product-order-reviews').map(({ body }) => (body as { order_item_id: number }).order_item_id)
  expect(new Set(items).size).toBe(2)
  expect([items.length, items[2]]).toEqual([3, items[1]])
  expect(app.sees('评价成功')).toBe(true)
})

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

it('sends to each product its own review, and no name with an anonymous one', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/mall/order-review?orderId=5005' })
  // Of what stands there twice the last one is tapped: the bowl's.
  await app.tap('2 星')
  for (const tag of ['物流较慢', '包装粗糙']) await app.tap(tag)
  await app.type('分享您的使用体验，帮助更多用户选择', '磕了个口')
  await app.tap('匿名评价')
  await app.tap('提交评价')
  const [leash, bowl] = app.requests('POST', '/product-order-reviews').map(({ body }) => body)
  expect(leash).toMatchObject({ rating: 5, content: '', tags: [], is_anonymous: false })
  expect(bowl).toMatchObject({ rating: 2, content: '磕了个口', tags: ['物流较慢', '包装粗糙'], is_anonymous: true })
  const { call } = await import('../../../test/backend')
  const { data } = await call<{ reviews: object[] }>('', 'GET', '/product-order-reviews/product/113')
  expect(data.reviews[0]).toMatchObject({ content: '磕了个口', user: { nickname: '匿名用户' } })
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

it('pays in a mini-program with what its own payment reads', async () => {
  const app = await startApp({ phone: 'miniprogram' })
  await app.signInAnew('13800000001')
  await app.go('/pages/mall/pay-method?orderId=5001')
  for (const step of ['立即支付', '确认支付']) await app.tap(step)
  await app.wait(400)
  const [sent] = app.requests('POST', '/product-orders/5001/wechat-params')
  expect([sent!.body, app.route()]).toEqual([{ payScene: 'jsapi', sourcePlatform: 'miniapp' }, 'pages/mall/order-success'])
})
