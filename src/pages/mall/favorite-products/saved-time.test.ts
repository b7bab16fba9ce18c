import { expect, it } from 'vitest'

import { savedTime } from './saved-time'

it('tells how long something has been saved', () => {
  const now = new Date(2026, 2, 31, 12).getTime()
  const ago = (minutes: number) => savedTime(new Date(now - minutes * 60_000).toISOString(), now)
  expect([0.5, 59, 60, 25 * 60, 29 * 1440, 30 * 1440, -5].map(ago)).toEqual([
    '0分钟前',
    '59分钟前',
    '1小时前',
    '1天前',
    '29天前',
    '2026/3/1',
    '0分钟前',
  ])
  expect([savedTime('x', now), savedTime(undefined, now)]).toEqual(['', ''])
})
