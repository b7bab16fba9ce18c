import type { ChatConversationRecord, ChatMessage, ChatSource, ReplyGate } from '../../src/phone/chat/types'
import { memberOf } from './accounts'

export type Stored = ChatMessage & { _id: string; create_time: number }

export interface Conversation {
  id: string
  members: readonly [string, string]
  /** Of its latest message, or of the moment it was made. */
  order: number
  /** Until the first message only its maker finds it in the list. */
  madeBy: string
  source?: ChatSource
  gate?: { owner: string; source: ChatSource; setAt: number }
  messages: Stored[]
  hidden: Set<string>
  muted: Set<string>
  /** For each member the number of the last message that they have read. */
  read: Map<string, number>
}

const conversations = new Map<string, Conversation>()
let count = 0

export const latestSeq = () => count
const nextSeq = () => (count += 1)

export const otherOf = ({ members }: Conversation, uid: string) => (members[0] === uid ? members[1] : members[0])

/** One for each pair; also with oneself. */
export function conversationOf(uid: string, other: string): Conversation {
  const members = [uid, other].toSorted((one, two) => Number(one) - Number(two)) as [string, string]
  const id = `talk-${members.join('-')}`
  const known = conversations.get(id)
  if (known) return known
  const made: Conversation = {
    id,
    members,
    order: nextSeq(),
    madeBy: uid,
    messages: [],
    hidden: new Set(),
    muted: new Set(),
    read: new Map(),
  }
  conversations.set(id, made)
  return made
}

/** Nothing for a conversation that the user takes no part in. */
export function findConversation(uid: string, id: unknown): Conversation | undefined {
  const found = conversations.get(String(id))
  return found?.members.includes(uid) ? found : undefined
}

export const conversationsOf = (uid: string) =>
  [...conversations.values()]
    .filter(({ members, messages, madeBy }) => members.includes(uid) && (messages.length > 0 || madeBy === uid))
    .toSorted((one, other) => other.order - one.order)

export const isSpoken = ({ type }: { type: string }) => type === 'text' || type === 'image'

function unreadOf(conversation: Conversation, uid: string): number {
  const read = conversation.read.get(uid) ?? 0
  const first = conversation.messages.findLastIndex(({ _id }) => Number(_id) <= read) + 1
  return conversation.messages.slice(first).filter(({ from_uid: from }) => from !== uid).length
}

export function stateOf(uid: string) {
  const own = conversationsOf(uid)
  const unread = own.map(one => [one.id, unreadOf(one, uid)] as const).filter(([, waiting]) => waiting > 0)
  return { seq: count, unread: Object.fromEntries(unread), muted: own.filter(({ muted }) => muted.has(uid)).map(({ id }) => id) }
}

export const gateOf = ({ gate }: Conversation): ReplyGate => ({
  reply_gate_active: gate !== undefined,
  reply_gate_scene: gate?.source.scene ?? '',
  reply_gate_owner_uid: gate?.owner ?? '',
  reply_gate_post_id: gate?.source.post_id ?? null,
  reply_gate_set_at: gate?.setAt ?? null,
})

export function recordFor(uid: string, conversation: Conversation): ChatConversationRecord {
  const friend = otherOf(conversation, uid)
  const person = memberOf(friend)
  const last = conversation.messages.at(-1)
  return {
    id: conversation.id,
    friend_uid: friend,
    group_id: '',
    title: person?.nickname ?? '',
    user_info: person && { _id: friend, id: person.id, nickname: person.nickname, avatar: person.avatar },
    source: conversation.source,
    hidden: conversation.hidden.has(uid),
    order: conversation.order,
    last_msg_create_time: last?.create_time ?? 0,
    last: last && { type: last.type, body: last.body },
    ...gateOf(conversation),
  }
}

/** Takes a message in; whoever had hidden the conversation sees it again. */
export function append(conversation: Conversation, from: string, message: Partial<ChatMessage> & { type: string; body: unknown }): Stored {
  const seq = nextSeq()
  const time = message.client_create_time ?? Date.now()
  const stored: Stored = {
    unique_id: `service_${seq}`,
    client_create_time: time,
    appId: 'pawlyra',
    ...message,
    _id: String(seq),
    create_time: typeof message.create_time === 'number' ? message.create_time : Date.now(),
    from_uid: from,
    to_uid: otherOf(conversation, from),
    conversation_id: conversation.id,
    group_id: '',
    nickname: memberOf(from)?.nickname ?? '',
    state: 100,
  }
  conversation.messages.push(stored)
  conversation.order = seq
  conversation.hidden.clear()
  conversation.read.set(from, seq)
  if (isSpoken(stored) && conversation.gate && conversation.gate.owner !== from) conversation.gate = undefined
  return stored
}
