import { beforeEach, expect, it, vi } from 'vitest'

import { birthDisplayValue, birthRows, storedBirthday, type Birthday } from './birthday'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2024-06-15T12:00:00'), toFake: ['Date'] }))

const none = storedBirthday()
const labels = (...args: Parameters<typeof birthRows>) => birthRows(...args).map(({ label }) => label)
const checked = (...args: Parameters<typeof birthRows>) =>
  birthRows(...args)
    .filter(row => row.checked)
    .map(({ label }) => label)

it('offers no day that is still to come', () => {
  expect(labels({}, none)).toHaveLength(22)
  expect(labels({ year: 2024 }, none).slice(-2)).toEqual(['5 月', '6 月'])
  expect(labels({ year: 2024, month: 6 }, none).at(-1)).toBe('15 日')
  expect(labels({ year: 2023, month: 2 }, none).at(-1)).toBe('28 日')
  expect(labels({ year: 2024, month: 2 }, none).at(-1)).toBe('29 日')
})

it('marks what the pet has now, as exactly as it is known', () => {
  const [day, month, year] = ['2020-05-07', '2020-05-01', '2020-01-01'].map(date => storedBirthday(date)) as [Birthday, Birthday, Birthday]
  expect([checked({}, day), checked({ year: 2020 }, day), checked({ year: 2020, month: 5 }, day)]).toEqual([
    ['2020 年'],
    ['5 月'],
    ['7 日'],
  ])
  expect([checked({ year: 2020 }, month), checked({ year: 2020, month: 5 }, month)]).toEqual([['5 月'], ['只记得年月']])
  expect([checked({ year: 2020 }, year), checked({ year: 2019 }, year)]).toEqual([['只记得年份'], []])
  expect([day, month, year, none].map(birthDisplayValue)).toEqual(['2020 年 5 月 7 日', '2020 年 5 月', '2020 年', ''])
})
