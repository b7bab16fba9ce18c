import { expect, it } from 'vitest'

import { priceOf, specFields, type ProductSpec } from '../product'
import { groupSpecs, initialSpecs, stockFor, validQuantity } from './specs'

const spec = (id: number, spec_name: string, stock: number, price?: number | string): ProductSpec => ({
  id,
  spec_name,
  spec_value: `${id}`,
  stock,
  price,
})

it('prices and counts what was chosen', () => {
  const product = { price: 10, stock: 99 }
  const [size, taste, free] = [spec(1, '规格', 8, '25.50'), spec(2, '口味', 2), spec(3, '口味', 5, 0)]
  expect([[], [size], [size, taste], [free]].map(specs => priceOf(product, specs))).toEqual([10, '25.50', '25.50', 10])
  expect([[], [size], [size, taste]].map(specs => stockFor(product, specs))).toEqual([99, 8, 2])
  expect([[], [4], [4, 5]].map(specFields)).toEqual([{}, { spec_id: 4 }, { spec_ids: [4, 5] }])
  const groups = groupSpecs([size, taste, free, spec(4, '颜色', 0)])
  expect([...initialSpecs(groups).keys()]).toEqual(['规格'])
})

it('orders whole pieces only', () => {
  const typed = [
    ['3', 5],
    ['1.5', 5],
    ['0', 5],
    ['', 5],
    ['9', 5],
    ['2', 0],
  ] as const
  expect(typed.map(([text, stock]) => validQuantity(text, stock))).toEqual([3, 1, 1, 1, 5, 1])
})
