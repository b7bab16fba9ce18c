import { expect, it } from 'vitest'

import { breedSheetHeights } from './breed-sheet'

it('shows whole rows on every phone', () => {
  expect(breedSheetHeights({ width: 375, height: 667, inset: 0 })).toEqual({ sheet: 917, list: 596.99 })
  expect(breedSheetHeights({ width: 390, height: 844, inset: 34 })).toEqual({ sheet: 889, list: 503.71 })
  expect(breedSheetHeights({ width: 375, height: 200, inset: 0 }).list).toBe(130.59)
})
