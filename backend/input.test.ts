import { expect, it } from 'vitest'

import { bornOn, dayOf, mobileIn, momentOf, numberOf } from './input'

it.each<[string, () => unknown, unknown]>([
  ['a number as text', () => numberOf('5.85', { name: '体重' }), 5.85],
  ['no number', () => numberOf('', { name: '体重' }), '请填写体重'],
  ['a number beyond its range', () => numberOf(-1, { name: '体重' }), '体重应在0到999999之间'],
  ['a leap day', () => dayOf('2024-02-29', '日期'), '2024-02-29'],
  ['a day that no calendar has', () => dayOf('2026-02-29', '日期'), '日期不正确'],
  ['a birthday to come', () => bornOn('2999-01-01', '生日'), '生日不正确'],
  ['a phone number with its country', () => mobileIn('+86 138-0000-0001'), '13800000001'],
  ['a phone number at full width', () => mobileIn('１３８００００ ０００１'), '13800000001'],
  ['a name in place of a number', () => mobileIn('艾米'), undefined],
  ['a moment of the phone', () => momentOf('2026-03-10T08:05:00', '时间'), Date.UTC(2026, 2, 10, 0, 5)],
  ['a moment with its zone', () => momentOf('2026-03-10T08:05:00.000Z', '时间'), Date.UTC(2026, 2, 10, 8, 5)],
  ['a day in place of a moment', () => momentOf('2026-03-10', '时间'), '时间不正确'],
])('reads %s', (_, read, wanted) => {
  let result: unknown
  try {
    result = read()
  } catch (refusal) {
    result = (refusal as Error).message
  }
  expect(result).toBe(wanted)
})
