import { afterEach, expect, it, vi } from 'vitest'

import { formatAgo, momentOf } from './dates'

afterEach(() => vi.useRealTimers())

it('tells how long ago something was', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 31, 12) })
  const ago = (minutes: number) => formatAgo(new Date(Date.now() - minutes * 60_000), 'YYYY/M/D', { soon: 0 })
  expect([0.5, 59, 60, 25 * 60, 29 * 1440, 30 * 1440, -5].map(ago)).toEqual([
    '0分钟前',
    '59分钟前',
    '1小时前',
    '1天前',
    '29天前',
    '2026/3/1',
    '0分钟前',
  ])
  expect([formatAgo('x', 'YYYY/M/D'), formatAgo(undefined, 'YYYY/M/D')]).toEqual(['', ''])
})

it('reads a time in seconds or milliseconds, as a number or a text', () => {
  const noon = new Date(2026, 2, 10, 12).getTime()
  const forms = [noon, noon / 1000, String(noon), ` ${noon / 1000} `, '2026-03-10 12:00:00', new Date(noon).toISOString()]
  expect(forms.map(momentOf)).toEqual(forms.map(() => noon))
  expect(['0000-00-00 00:00:00', '0', 0, '', '昨天', null].map(momentOf)).toEqual(Array(6).fill(Number.NaN))
  expect(['20260310', 20260310].map(momentOf)).toEqual(Array(2).fill(new Date(2026, 2, 10).getTime()))
  expect(momentOf(new Date(2000, 0, 1))).toBe(new Date(2000, 0, 1).getTime())
})
