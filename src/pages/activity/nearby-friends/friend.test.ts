import { expect, it } from 'vitest'

import { formatDistance, normalizeFriend, ownerInitial, type RawFriend } from './friend'

it.each([
  [0, '0m'],
  [999, '999m'],
  [999.6, '1km'],
  [1500, '1.5km'],
  [2000, '2km'],
  [12_345, '12.3km'],
  [-3, '0m'],
  [undefined, '0m'],
])('says how far %s metres are: %s', (metres, text) => expect(formatDistance(metres)).toBe(text))

it('stands a whole character in for an avatar', () => {
  expect([' amy', '🐶豆豆', '', ' '].map(ownerInitial)).toEqual(['A', '🐶', '友', '友'])
})

it.each<[RawFriend, Partial<ReturnType<typeof normalizeFriend>>]>([
  [{}, { id: '用户', owner: '用户', initial: '用', note: 'TA还没有填写简介', tags: [], greeted: false }],
  [
    { id: '7', nickname: '老陈', intro: '遛弯' },
    { id: 7, owner: '老陈', note: '遛弯' },
  ],
  [{ id: 0, owner: '阿宁' }, { id: '阿宁' }],
  [{ id: 8 }, { owner: '用户8' }],
  [{ distance_m: 0, dist: 900 }, { distance_label: '0m' }],
  [{ distance_m: 900, distance_label: '就在楼下' }, { distance_label: '就在楼下' }],
])('reads %j', (raw, friend) => expect(normalizeFriend(raw)).toMatchObject(friend))
