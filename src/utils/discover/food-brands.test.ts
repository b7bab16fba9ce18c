import { expect, it } from 'vitest'

import {
  buildBrandLogoText,
  formatRatingText,
  litStars,
  normalizeFoodBrand,
  shownRating,
  splitKeywordSegments,
  withFreshRating,
} from './food-brands'

it('reads ratings from whatever was sent', () => {
  expect([4, 4.25, 7, -1, '', null, 'x'].map(formatRatingText)).toEqual(['4.0', '4.3', '5.0', '0.0', '暂无', '暂无', '暂无'])
  expect([2.5, 3.4, null].map(litStars)).toEqual([3, 3, 0])
  expect(['Bark 汪汪队', 'bark', ' '].map(buildBrandLogoText)).toEqual(['汪汪', 'BA', '粮'])
})

it('shows a rating only to those who gave one or passed on it', () => {
  const brand = { id: 3, system_rating: 3, rating: 4.2 }
  expect(shownRating(normalizeFoodBrand(brand), [])).toBeUndefined()
  expect(shownRating(normalizeFoodBrand(brand), ['3'])).toEqual({ rating: 3, source: '系统评分' })
  expect(shownRating(normalizeFoodBrand({ ...brand, userRating: { rating: 5 } }), [])).toEqual({ rating: 5, source: '我的评分' })
  const [fresh] = withFreshRating([normalizeFoodBrand(brand)], { id: '3', system_rating: null, user_rating: { rating: 2 } })
  expect(fresh).toMatchObject({ own: 2, reference: 3 })
})

it('marks what was searched in its own letters', () => {
  expect(splitKeywordSegments('Bark & Barley', ' BAR ').map(({ text }) => text)).toEqual(['Bar', 'k & Barley'])
})
