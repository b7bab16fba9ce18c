import { describe, expect, it, vi } from 'vitest'

import { isCommentVip, isOwnComment, normalizeCommentItem, pageSizeOf } from './comments'
import { buildMentionSegments, filterMentionCandidates, findActiveMention } from './mentions'
import { formatCommentTime } from './post-display'

it('says how long ago a comment was written', () => {
  vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00') })
  const cases = {
    '2026-03-10T09:59:01': '刚刚',
    '2026-03-10T11:00:00': '刚刚',
    '2026-03-10T08:59:00': '1小时前',
    '2026-03-03T10:00:00': '2026-03-03',
    'no time': '',
  }
  for (const [time, text] of Object.entries(cases)) expect(formatCommentTime(time), time).toBe(text)
})

it('names who wrote, and whom a reply answers', () => {
  const name = (author?: object, reply_to_user?: string) =>
    normalizeCommentItem({ id: 1, parent_id: 9, author: author as never, reply_to_user }).display_name
  expect([name({ id: 1, nickname: 'A' }, 'B'), name({ id: 1, nickname: 'A' }), name(undefined, 'B')]).toEqual([
    'A 回复 B',
    'A',
    '匿名用户 回复 B',
  ])
})

it('counts at least the replies that it holds', () => {
  const replies = [{ id: 2 }, { id: 3 }]
  const read = (reply_count: unknown) => normalizeCommentItem({ id: 1, replies, reply_count: reply_count as number })
  expect(read('many')).toMatchObject({ reply_count: 2, reply_has_more: false })
  expect(read(5)).toMatchObject({ reply_count: 5, reply_has_more: true, reply_page: 1 })
})

it('knows members and own comments', () => {
  const vip = (author: object) => isCommentVip({ id: 1, ...author })
  expect([vip({ is_vip: false, vip_status: 1 }), vip({ vip_status: '1' }), vip({ vip_status: 1, vip_expire_time: '2020-01-01' })]).toEqual([
    false,
    true,
    false,
  ])
  expect([isOwnComment({ id: 1, user_id: 7 }, '7'), isOwnComment({ id: 1, author: { id: 7 } }, 8), isOwnComment({ id: 1 })]).toEqual([
    true,
    false,
    false,
  ])
})

it('takes only a real page size', () => {
  expect([0, -5, 'x', 7.9, Infinity].map(size => pageSizeOf(size, 20))).toEqual([20, 20, 20, 7, 20])
})

describe('a mention', () => {
  it('begins with an "@" that is no part of an address', () => {
    const keyword = (text: string) => findActiveMention(text, text.length)?.keyword
    expect(['好 @ab', '好@', 'me@ab', '@ab ', 'ab'].map(keyword)).toEqual(['ab', '', undefined, undefined, undefined])
  })

  it('offers the first twenty who fit', () => {
    const users = Array.from({ length: 25 }, (_, id) => ({ id, nickname: `Amy${id}` }))
    expect(filterMentionCandidates(users, '')).toHaveLength(20)
    expect(filterMentionCandidates(users, ' aMY24 ')).toEqual([users[24]])
  })

  it('is drawn where the comment names somebody, the longest name first', () => {
    const users = [
      { id: 1, nickname: 'ab' },
      { id: 2, nickname: 'abc' },
      { id: 3, nickname: 'a.*' },
    ]
    const draw = (text: string) => buildMentionSegments(text, users).map(({ text: part, user }) => (user ? `[${part}]` : part))
    expect(draw('@abc @abd @a.* @x')).toEqual(['[@abc]', ' ', '[@ab]', 'd ', '[@a.*]', ' @x'])
  })
})
