import { expect, it } from 'vitest'

import type { ChatConversation, ChatMessage } from '@/phone'
import { trim } from '@/utils/chat/trimming'

import { readActionCard } from './chat/card'
import { withoutLastCharacter } from './chat/composer'
import { CHAT_EMOJI_LIST } from './chat/emoji-list'
import { lookupOf } from './chat/query'
import { applyReplyGateSnapshot } from './chat/reply-gate'
import { formatDividerLabel, shouldShowTimeDivider } from './chat/thread'
import { buildConversationUiModel, formatConversationNote } from './index/rows'
import { formatInteractionTime, normalizeInteractionMessage } from './interaction/notice'

const message = (more: Partial<ChatMessage> = {}) =>
  ({ unique_id: 'm', type: 'text', body: '', from_uid: '2', state: 100, ...more }) as ChatMessage

const NOON = new Date('2026-03-07T12:00:00').getTime()
const MINUTE = 60_000

it.each<[what: string, later: number, more: Partial<ChatMessage>, shown: boolean]>([
  ['a quick answer', MINUTE, {}, false],
  ['an answer after two minutes', 2 * MINUTE, {}, true],
  ['more from the same person', 2 * MINUTE, { from_uid: '1' }, false],
  ['the same person after half an hour', 30 * MINUTE, { from_uid: '1' }, true],
  ['a card after a text', 5 * MINUTE, { type: 'action-card' }, false],
  ['the next day', 12 * 60 * MINUTE, { from_uid: '1' }, true],
  ['a clock that went back', -MINUTE, {}, false],
])('puts a time above a message: %s', (_, later, more, shown) => {
  const before = message({ from_uid: '1', create_time: NOON / 1000 })
  expect(shouldShowTimeDivider(message({ create_time: String(NOON + later), ...more }), before)).toBe(shown)
})

it('names the day of a message unless it is today', () => {
  expect(formatDividerLabel(NOON)).toMatch(/^3月7日 12:00$/)
  expect(formatDividerLabel(new Date().setHours(9, 5))).toBe('今天 09:05')
  expect(formatInteractionTime(new Date('2001-12-31T23:59').getTime())).toBe('2001年12月31日 23:59')
})

it.each([
  [{ conversation_id: '12e5' }, { conversation_id: '12e5' }],
  [{ user_id: '%2042%20', group_id: '%20' }, { user_id: '42' }],
  [
    { user_id: '25', adoption_post_id: '12' },
    { user_id: '25', source: { scene: 'adoption', post_id: 12 } },
  ],
  [{ user_id: '25', adoption_post_id: '1.5' }, { user_id: '25' }],
  [{ friend_uid: encodeURIComponent('{"a":1}') }, { friend_uid: { a: 1 } }],
])('asks the chat for what the address names: %j', (query, lookup) => expect(lookupOf(query as Record<string, string>)).toEqual(lookup))

it.each<[body: unknown, shown: object]>([
  ['just words', { title: '系统消息', category: 'notice', actionText: '暂无可操作内容', footnote: '不可点击后原因明确', clickable: false }],
  [JSON.stringify({ subject: '好消息', action: { url: '/pages/pet/index' } }), { title: '好消息', actionText: '去查看', clickable: true }],
  [
    { title: '账单', status: ' EXPIRED ', action: { url: '/x' } },
    { state: '已失效', clickable: false, footnote: '当前事项已经完成，无需重复操作。' },
  ],
  [
    { title: '账单', status: 'paid' },
    { actionText: '已支付', category: 'order' },
  ],
  [{ title: '新消息', category: 'order', payload: { scene: 'pet-invite' } }, { category: 'collaboration' }],
  [
    { title: { text: '?' }, subject: '体检', status: 'constructor', payload: null, action: { url: '/x' } },
    { title: '体检', state: '', clickable: true },
  ],
  [
    { title: '新消息', category: 'ORDER' },
    { category: 'order', source: '服务订单通知' },
  ],
  [
    { title: '实名结果', category: 'other', source: '平台' },
    { category: 'audit', label: '审核通知', source: '平台' },
  ],
])('reads a card: %j', (body, shown) => expect(readActionCard({ body })).toMatchObject(shown))

it.each([
  ['paid', '已支付'],
  ['accepted', '已接受'],
  ['reviewed', '已评价'],
  ['completed', '已处理'],
  ['handled', '已处理'],
  ['cancelled', '已失效'],
])('offers nothing more to do about a matter that is %s', (status, actionText) => {
  const body = { payload: { status }, action: { url: '/pages/pet/index', text: '接受' } }
  expect(readActionCard({ body })).toMatchObject({ clickable: false, actionText })
})

it('shows only interactions among the notices, with words for whatever is missing', () => {
  const card = (body: object) =>
    normalizeInteractionMessage(message({ type: 'action-card', body: JSON.stringify(body), create_time: NOON }))
  expect(card({ category: 'order' })).toBeUndefined()
  expect(card({ category: 'community-interaction', post: { id: 7 } })).toMatchObject({
    event: 'comment',
    actorName: '匿名用户',
    actionUrl: '/pages/community/detail?id=7',
  })
})

it.each([
  ['[a|订单|已发货] 明天到', 'official', '[订单 | 已发货]明天到'],
  ['[a|订单|已发货] 明天到', 'user', '[a|订单|已发货] 明天到'],
  ['[System|订单]', 'user', '[订单]'],
  ['[图片]', 'official', '[图片]'],
  ['你好', 'official', '你好'],
] as const)('shortens the note "%s" of an %s account', (note, kind, shown) => expect(formatConversationNote(note, kind)).toBe(shown))

it('marks who belongs to the platform, and how much is unread', () => {
  const directory = {
    isSystemAccount: (uid: unknown) => uid === '9',
    isCustomerServiceAccount: () => false,
    systemAccountUsers: [{ id: 9, avatar: 'cat.png' }],
    customerServiceUsers: [],
  }
  const row = (friend_uid: string, unread_count: number, note = '') =>
    buildConversationUiModel({ id: 'x', friend_uid, title: '', note, unread_count } as ChatConversation, directory, '')
  expect(row('9', 1)).toMatchObject({ tag: '官方', deletable: false, avatar: 'cat.png', unreadKind: 'dot', title: '未知会话' })
  expect(row('8', 100)).toMatchObject({ tag: '', deletable: true, unreadKind: 'count', unreadLabel: '99+', preview: '暂无聊天记录' })
  expect(row('8', 1, '喵'.repeat(5000)).preview).toHaveLength(100)
})

it('keeps the end of a thread that was left, and whatever never reached the service', () => {
  const thread = (unsentAt = -1) => {
    const all = Array.from({ length: 14 }, (_, index) =>
      message({ unique_id: `${index}`, create_time: NOON + index, state: index === unsentAt ? -200 : 100 }),
    )
    const messages = { all, visible: all, byId: new Map(all.map(one => [one.unique_id, one])), hasMore: false }
    trim(messages)
    return [messages.all.length, messages.byId.size, messages.hasMore]
  }
  expect(thread()).toEqual([10, 10, true])
  expect(thread(2)).toEqual([12, 12, true])
})

it('takes over what an answer says of the gate, and nothing else', () => {
  const gate = {
    reply_gate_active: true,
    reply_gate_scene: 'adoption',
    reply_gate_owner_uid: '1',
    reply_gate_post_id: 7,
    reply_gate_set_at: 1,
  }
  const held = { ...gate }
  applyReplyGateSnapshot(held, {})
  expect(held).toEqual(gate)
  applyReplyGateSnapshot(held, { reply_gate_active: false, reply_gate_post_id: 0 })
  expect(held).toMatchObject({ reply_gate_active: false, reply_gate_owner_uid: '', reply_gate_post_id: null })
})

it('offers 91 emoji, and takes each away with one tap', () => {
  expect(new Set(CHAT_EMOJI_LIST).size).toBe(91)
  for (const emoji of [...CHAT_EMOJI_LIST, '👨‍👩‍👧']) expect(withoutLastCharacter(`a${emoji}`)).toBe('a')
  expect(withoutLastCharacter('')).toBe('')
})
