import { afterEach, expect, it, vi } from 'vitest'

import { publishedLabel } from './texts'

afterEach(() => vi.useRealTimers())

it.each([
  ['2026-03-10 09:56:00', '刚刚'],
  ['2026-03-10T11:00:00', '刚刚'],
  ['2026-03-10 09:01:00', '59分钟前'],
  ['2026-03-09 11:00:00', '23小时前'],
  ['2026-02-09 10:00:00', '29天前'],
  // What the backend sends nowadays.
  [new Date('2026-01-05T10:00:00').toISOString(), '2026-01-05'],
  ['', '未知'],
])('%s was %s', (time, label) => {
  vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00') })
  expect(publishedLabel(time)).toBe(label)
})
