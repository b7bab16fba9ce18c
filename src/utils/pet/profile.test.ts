import { expect, it, vi } from 'vitest'

import { deriveBirthPrecision, formatAgeText, formatPetMeta, getGenderBadgeText, isOwner } from './profile'

it.each<[string, ...Parameters<typeof formatAgeText>]>([
  ['11个月', '2023-06-20'],
  ['小于1个月', '2024-06-01'],
  ['4岁', '2020-01-01', undefined, 'year'],
  ['未满1岁', '2024-01-01', undefined, 'year'],
  ['2岁 3个月', '2022-03-10'],
  ['3岁', undefined, 3],
  ['3岁', '2023-02-31', 3],
  ['', ''],
])('tells an age as %s', (text, ...birth) => {
  vi.useFakeTimers({ now: new Date('2024-06-15T12:00:00'), toFake: ['Date'] })
  expect(formatAgeText(...birth)).toBe(text)
})

it('shows weight and age in one line', () => {
  expect(formatPetMeta({ weight: 5.5, weight_unit: { symbol: 'kg' }, age: 2 })).toBe('5.5kg • 2岁')
  expect(formatPetMeta({ weight: 12.345, weight_unit: '斤' })).toBe('12.3斤')
  expect(formatPetMeta({ weight: 12.45 })).toBe('12.5kg')
  expect(formatPetMeta({ weight: '4.10' })).toBe('4.1kg')
  expect(formatPetMeta({ weight: 0, weight_unit: { name: '千克' } })).toBe('0千克')
  expect(formatPetMeta({ weight: 'abc', age: 0 })).toBe('')
})

it('reads genders and birthdays as they were stored', () => {
  expect(['male', '母', 'robot', undefined].map(getGenderBadgeText)).toEqual(['公', '母', '', ''])
  expect(['2020-01-01', '2020-05-01', '2020-05-02', 'May'].map(deriveBirthPrecision)).toEqual(['year', 'month', 'day', ''])
})

it("takes a pet for the user's own unless somebody shares it", () => {
  const roles = [undefined, '', 'owner', 'collaborator']
  expect(roles.map(collaboration_role => isOwner({ id: 1, name: '麻薯', collaboration_role }))).toEqual([true, true, true, false])
})
