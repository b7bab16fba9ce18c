import { afterEach, expect, it, vi } from 'vitest'

import { formatAge } from './dates'

afterEach(() => vi.useRealTimers())

it('tells how long ago something was', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 31, 12) })
  const ago = (minutes: number) => formatAge(new Date(Date.now() - minutes * 60_000), 'YYYY/M/D', { soon: 0 })
  expect([0.5, 59, 60, 25 * 60, 29 * 1440, 30 * 1440, -5].map(ago)).toEqual([
    '0分钟前',
    '59分钟前',
    '1小时前',
    '1天前',
    '29天前',
    '2026/3/1',
    '0分钟前',
  ])
  expect([formatAge('x', 'YYYY/M/D'), formatAge(undefined, 'YYYY/M/D')]).toEqual(['', ''])
})
