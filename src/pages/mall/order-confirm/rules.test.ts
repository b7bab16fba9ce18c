import { expect, it } from 'vitest'

import { fullAddress } from '../full-address'
import { couponDiscount, type UserCoupon } from './coupon'
import { normalizeOrderData } from './draft'

it('takes usable items only, each with its own line of the cart', () => {
  const items = [
    { product_id: 1, quantity: 0 },
    { product_id: 2, quantity: 1 },
    null,
    { product_id: '', quantity: 1 },
    { product_id: 3, quantity: 2 },
  ]
  expect(normalizeOrderData({ items, cart_ids: [11, 12, 13, 14, 15] })).toEqual([
    { item: { product_id: 2, quantity: 1 }, cartId: 12 },
    { item: { product_id: 3, quantity: 2 }, cartId: 15 },
  ])
  expect([null, {}, { items: [] }, { items: [{ product_id: 1, quantity: -1 }] }].map(normalizeOrderData)).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
  ])
})

it('takes off what a coupon promises', () => {
  const coupons: [UserCoupon, number][] = [
    [{ id: 1, coupon: { type: 'amount', discount: 15, min_amount: 99 } }, 1500],
    [{ id: 2, coupon: { discount: 15, min_amount: 99 }, min_amount: 200 }, 0],
    [{ id: 3, coupon: { type: 'discount', discount: 8.5 } }, 1500],
    [{ id: 4, coupon: { type: 'free' } }, 10_000],
    [{ id: 5, discount: -5 }, 0],
    [{ id: 7, discount: 200 }, 10_000],
    [{ id: 6, type: 'discount', discount: 12 }, 0],
  ]
  expect(coupons.map(([coupon]) => couponDiscount(coupon, 10_000))).toEqual(coupons.map(([, off]) => off))
})

it('names a city that is its own province once', () => {
  const places = [
    { province: '上海市', city: '上海市', district: '徐汇区', detail: '1号' },
    { province: '浙江省', city: '宁波市', district: '江北区' },
  ]
  expect([...places.map(place => fullAddress(place)), fullAddress()]).toEqual(['上海市徐汇区1号', '浙江省宁波市江北区', ''])
})
