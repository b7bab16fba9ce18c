import { afterEach, beforeEach, expect, it, vi } from 'vitest'

import { formatPostTime, isMember } from './post-display'

beforeEach(() => vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00') }))
afterEach(() => vi.useRealTimers())

it.each([
  ['2026-03-10 09:59:01', '刚刚'],
  ['2026-03-10 12:00:00', '刚刚'],
  ['2026-03-10 09:01:00', '59 分钟前'],
  ['2026-03-10T08:59:00', '1 小时前'],
  [new Date('2026-03-03T11:00:00').toISOString(), '6 天前'],
  ['2026-03-03 10:00:00', '03-03'],
  ['昨天', ''],
  ['', ''],
  [null, ''],
])('says of %j "%s"', (time, text) => {
  expect(formatPostTime(time)).toBe(text)
})

it.each([
  [{ is_vip: false, vip_status: 'active', vip_expire_time: '2027-01-01' }, false],
  [{ vip_status: 'active', vip_expire_time: '2027-01-01' }, true],
  [{ vipStatus: 'active', vipExpireTime: '2026-01-01' }, false],
  [{ vip_status: 'active' }, false],
  [{ vip_status: 'expired', vip_expire_time: '2027-01-01' }, false],
])('an author with %j counts as a member: %s', (fields, member) => {
  expect(isMember({ id: 1, ...fields })).toBe(member)
})
