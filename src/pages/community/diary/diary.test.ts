import dayjs from 'dayjs'
import { expect, it } from 'vitest'

import { calendarOf, normalizeCalendarSummaries, normalizeDiaries } from './diary'

it.each([
  ['2026-03-01', 0, 31],
  ['2026-08-01', 6, 31],
  ['2028-02-01', 2, 29],
])('lays out the month of %s', (month, blanks, length) => {
  const cells = calendarOf(dayjs(month), dayjs('2026-03-10'), new Map())
  expect([cells.blanks, cells.days.length]).toEqual([blanks, length])
})

it('shows of a day its picture, else the beginning of its text', () => {
  const summaries = normalizeCalendarSummaries([
    { day: 1, count: 2, cover_url: 'a.jpg', text: '有图' },
    { day: '2', count: 1, excerpt: ` ${'长'.repeat(23)}` },
    { day: 3, count: 0, text: 'no' },
    { day: 'x', count: 1 },
    { day: 4, count: 1, text: 585 },
    null,
  ])
  const { days } = calendarOf(dayjs('2026-03-01'), dayjs('2026-03-02'), summaries)
  expect(days.slice(0, 4)).toMatchObject([
    { cover: 'a.jpg', text: '', hasRecord: true },
    { text: `${'长'.repeat(22)}...`, today: true },
    { hasRecord: false, future: true },
    { text: '585' },
  ])
})

it('draws entries of the month, the newest first', () => {
  const entries = [
    { id: 1, content: '早', create_time: '2026-03-02T08:00:00', images: ' https://a/1.jpg ' },
    { id: 2, title: '晚', created_at: '2026-03-02T20:00:00', images: '{"items":["https://a/2.jpg"]}' },
    { id: 3, create_time: '2026-04-01T00:00:00' },
    { id: 4, create_time: 'some day' },
    { id: 0, create_time: '2026-03-02T08:00:00' },
  ]
  expect(normalizeDiaries(entries, dayjs('2026-03-01'), { id: 1 })).toMatchObject([
    { id: 2, content: '晚', images: ['https://a/2.jpg'], author: { id: 1, nickname: '萌宠星人' } },
    { id: 1, images: ['https://a/1.jpg'] },
  ])
})
