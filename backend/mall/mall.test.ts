import { afterEach, expect, it, vi } from 'vitest'

import type { ProductOrder } from '../../src/pages/mall/order'
import type { Product } from '../../src/pages/mall/product'
import { call } from '../../test/backend'
import { districtAt, districts, placesIn, provinces } from './regions'

afterEach(() => vi.useRealTimers())

const stockOf = async (id: number) => (await call<{ product: Product }>('', 'GET', `/products/${id}`)).data.product.stock
const statusOf = async (id: number) => (await call<{ order: ProductOrder }>('老陈', 'GET', `/product-orders/${id}`)).data.order.status
let keys = 0
const order = (fields: object = {}) =>
  call<{ order: ProductOrder }>('老陈', 'POST', '/product-orders', {
    items: [{ product_id: 108, quantity: 2 }],
    address_id: 4,
    idempotency_key: `key ${(keys += 1)}`,
    ...fields,
  })

it('makes one order of a submission that comes twice, and lets go of what nobody pays', async () => {
  const before = await stockOf(108)
  await call('老陈', 'GET', '/cart')
  vi.useFakeTimers({ now: Date.now() - 31 * 60_000, toFake: ['Date'] })
  const first = await order({ coupon_id: 7, cart_ids: [5], idempotency_key: 'same' })
  const again = await order({ coupon_id: 7, cart_ids: [5], idempotency_key: 'same' })
  expect([first.data.order.pay_amount, again.data.order.id, await stockOf(108)]).toEqual(['29.80', first.data.order.id, before - 2])
  expect((await order({ coupon_id: 7 })).code).toBe('COUPON_NOT_USABLE')
  expect((await order({ cart_ids: [5] })).code).toBe('ALREADY_ORDERED')

  vi.useRealTimers()
  expect([await statusOf(first.data.order.id), await stockOf(108)]).toEqual(['cancelled', before])
  expect((await call('老陈', 'POST', `/product-orders/${first.data.order.id}/wechat-params`, {})).code).toBe('ORDER_NOT_PAYABLE')
})

it('sells to others what nobody has paid for, also when its buyer never looks again', async () => {
  const before = await stockOf(108)
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] })
  await order()
  expect(await stockOf(108)).toBe(before - 2)
  vi.advanceTimersByTime(31 * 60_000)
  expect(await stockOf(108)).toBe(before)
})

it('spends no coupon that takes nothing off', async () => {
  const wish = { items: [{ product_id: 103, quantity: 1 }], address_id: 1, coupon_id: 4, idempotency_key: 'below' }
  const { data } = await call<{ order: ProductOrder }>('艾米', 'POST', '/product-orders', wish)
  const left = await call<{ coupons: { id: number }[] }>('艾米', 'GET', '/coupons/user?status=0')
  expect([data.order.pay_amount, left.data.coupons.some(({ id }) => id === 4)]).toEqual(['29.90', true])
})

it('sells only what is there, to its own price', async () => {
  const refused = [
    { items: [null] },
    { items: [{ product_id: 108, quantity: 1.5 }] },
    { items: [{ product_id: 124, quantity: 1 }] },
    { items: [{ product_id: 101, quantity: 1 }] },
    { address_id: 1 },
  ]
  const codes = await Promise.all(refused.map(async fields => (await order(fields)).code))
  expect(codes).toEqual(['ORDER_EMPTY', 'INVALID_QUANTITY', 'OUT_OF_STOCK', 'SPEC_REQUIRED', 'NOT_FOUND'])
})

it('sends a paid order and follows its parcel to the door', async () => {
  const { id } = (await order()).data.order
  const { data } = await call<{ paymentParams: string }>('老陈', 'POST', `/product-orders/${id}/alipay-params`, {})
  const trade = new URLSearchParams(data.paymentParams).get('out_trade_no')
  await call('', 'POST', `/payment-providers/trades/${trade}/paid`)
  const start = Date.now()
  const seen: unknown[] = [await statusOf(id)]
  for (const minutes of [1, 5, 7, 9]) {
    vi.useFakeTimers({ now: start + minutes * 60_000 + 1000, toFake: ['Date'] })
    const express = await call<{ data: { state: string }; pickupInfo?: { pickupCode?: string } }>(
      '老陈',
      'GET',
      `/product-orders/${id}/express`,
    )
    seen.push([await statusOf(id), express.data.data.state, Boolean(express.data.pickupInfo?.pickupCode)])
  }
  expect(seen).toEqual([
    'pending_delivery',
    ['delivered', '已揽收', false],
    ['delivered', '派送中', false],
    ['delivered', '派送中', true],
    ['delivered', '已签收', false],
  ])
})

it('refuses a tag that is far too long, and takes the review without it', async () => {
  const { data } = await call<{ order: ProductOrder }>('艾米', 'GET', '/product-orders/5005')
  const review = { order_item_id: data.order.items?.[0]?.id, rating: 5, content: '' }
  const codes = [{ tags: ['好'.repeat(5001)] }, {}].map(more => call('艾米', 'POST', '/product-order-reviews', { ...review, ...more }))
  expect((await Promise.all(codes)).map(({ code }) => code)).toEqual(['INVALID_INPUT', 'OK'])
})

it('knows every province, and each place by where it lies', () => {
  expect(provinces).toHaveLength(34)
  const lost = districts.filter(one => placesIn(one).some(({ longitude, latitude }) => districtAt(longitude, latitude) !== one))
  expect(lost).toEqual([])
  expect([districtAt(121.44, 31.19), districtAt(116.3, 39.95)].map(({ name }) => name)).toEqual(['徐汇区', '海淀区'])
})

it('lets nobody at what belongs to others', async () => {
  const { data } = await call<{ order: ProductOrder }>('艾米', 'GET', '/product-orders/5005')
  const own = { name: '老陈', phone: '13800000002', longitude: 120, latitude: 30, poi_name: '香樟苑', address_detail: '1' }
  const asked: [method: string, path: string, body?: object][] = [
    ['GET', '/address/1'],
    ['PUT', '/address/1', own],
    ['DELETE', '/address/1'],
    ['PUT', '/cart/1', { quantity: 2 }],
    ['DELETE', '/cart/1'],
    ['GET', '/product-orders/5001'],
    ['PUT', '/product-orders/5001/cancel'],
    ['POST', '/product-orders/5001/alipay-params', {}],
    ['PUT', '/product-orders/5003/receive'],
    ['GET', '/product-orders/5003/express'],
    ['GET', '/product-order-reviews/order/5005/status'],
    ['POST', '/product-order-reviews', { order_item_id: data.order.items?.[0]?.id, rating: 1 }],
  ]
  const reached: string[] = []
  for (const [method, path, body] of asked) if ((await call('老陈', method, path, body)).code === 'OK') reached.push(`${method} ${path}`)
  expect(reached).toEqual([])
  expect((await order({ coupon_id: 3 })).code).toBe('COUPON_NOT_USABLE')
})

it('gives the coupon of members to members, and cancels nothing that was sent', async () => {
  const codes = [call('老陈', 'POST', '/coupons/receive', { couponId: 9 }), call('艾米', 'POST', '/coupons/receive', { couponId: 9 })]
  expect((await Promise.all(codes)).map(({ code }) => code)).toEqual(['CANNOT_RECEIVE', 'OK'])
  expect((await call('艾米', 'PUT', '/product-orders/5003/cancel')).code).toBe('ORDER_NOT_CANCELLABLE')
})
