import { afterEach, expect, it, vi } from 'vitest'

import {
  buildAgreementDetailUrl,
  formatAgreementExpiry,
  formatSignerProgressLabel,
  isAgreementArchived,
  parseAgreementInstanceId,
} from './agreement'

afterEach(() => vi.useRealTimers())

it.each([
  [' 42 ', 42],
  ['12abc', 12],
  ['3.7', 3],
  ['+5', 5],
  ['0', 0],
  ['-3', 0],
  ['abc', 0],
  ['', 0],
  [null, 0],
  [false, 0],
])('reads the id %j as %i', (value, id) => expect(parseAgreementInstanceId(value)).toBe(id))

it('names the page of an agreement, and none without an id', () => {
  const title = encodeURIComponent('承诺书详情')
  expect(buildAgreementDetailUrl({ instanceId: 7, title: ' ' })).toBe(`/pages/agreement/detail?id=7&title=${title}`)
  expect(buildAgreementDetailUrl({ instanceId: 'x' })).toBe('')
})

it.each([
  ['completed', 'ready', true],
  ['completed', 'generating', false],
  ['completed', 'failed', false],
  ['signing', 'ready', false],
])('status "%s" and letter "%s" are archived: %s', (status, artifactStatus, archived) =>
  expect(isAgreementArchived({ status, artifactStatus })).toBe(archived),
)

it.each([
  ['2026-03-11T22:00:00', '2026年03月11日（剩余2天）'],
  ['2026-03-10T10:10:00', '2026年03月10日（剩余1天）'],
  ['2026-03-10T10:00:00', '2026年03月10日（已过期）'],
  [String(Date.parse('2026-03-10T10:10:00')), '2026年03月10日（剩余1天）'],
  ['someday', '--'],
  [undefined, '--'],
])('words the expiry %j as "%s"', (time, text) => {
  vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00') })
  expect(formatAgreementExpiry(time)).toBe(text)
})

it('names the viewer and their counterpart', () => {
  const own = { id: 2, slotKey: 'adopter', signerName: '艾米' }
  expect(formatSignerProgressLabel(own, own)).toBe('我（乙方·领养人）')
  expect(formatSignerProgressLabel({ id: 1, slotKey: 'giver', signerName: '阿May' }, own)).toBe('阿May（甲方·送养人）')
  expect(formatSignerProgressLabel({ id: 3, slotLabel: '见证人' }, own)).toBe('签署方（见证人）')
})
