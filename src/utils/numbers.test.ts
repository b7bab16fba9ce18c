import { expect, it } from 'vitest'

import { roundTo, toDecimals } from './numbers'

it('rounds halves away from zero, also those that a computer holds a little too small', () => {
  expect([roundTo(1.005, 2), roundTo(0.475, 2), roundTo(-1.005, 2), roundTo(0.1 + 0.2, 2)]).toEqual([1.01, 0.48, -1.01, 0.3])
  expect(toDecimals(1.005, 2)).toBe('1.01')
})
