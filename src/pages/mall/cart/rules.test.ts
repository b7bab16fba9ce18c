import { expect, it } from 'vitest'

import type { CartItem } from '../cart-item'
import { draftOf, getItemStock, totalAmount } from './rules'

const row = (id: number, price: number | string, quantity: number, more: Partial<CartItem> = {}): CartItem => ({
  id,
  quantity,
  product: { id: id * 10, name: '', price, stock: 3 },
  ...more,
})

it('sums the rows up to the fen, and prices a spec without a price as its product', () => {
  expect(totalAmount([row(1, 12.5, 2), row(2, '0.1', 3)])).toBe(2530)
  const specs = [{ spec: { stock: 5 } }, { spec: { price: 0, stock: -2 } }, { spec: { price: 'x' } }]
  expect(specs.map(spec => totalAmount([row(1, 7, 1, spec)]))).toEqual([700, 0, 0])
  expect(specs.map(spec => getItemStock(row(1, 7, 1, spec)))).toEqual([5, 0, 0])
})

it('hands over what each row chose', () => {
  const rows = [row(1, 1, 1), row(2, 1, 2, { spec_id: 7 }), row(3, 1, 3, { spec_ids: [8] }), row(4, 1, 4, { spec_id: 1, spec_ids: [8, 9] })]
  expect(draftOf(rows)).toEqual({
    items: [
      { product_id: 10, quantity: 1 },
      { product_id: 20, quantity: 2, spec_id: 7 },
      { product_id: 30, quantity: 3, spec_id: 8 },
      { product_id: 40, quantity: 4, spec_ids: [8, 9] },
    ],
    cart_ids: [1, 2, 3, 4],
  })
})
