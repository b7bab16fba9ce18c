import type { ChatLogin, ChatMessage, ChatReply, ChatSource } from '../../src/phone/chat/types'
import { jsonFrom } from '../http'
import { later } from '../later'
import { hasBlocked } from '../user/circles'
import { keepPushClient, openChatSession, userOfChatToken } from '../user/sessions'
import { findUser } from '../user/users'
import { AGENT, memberOf, WELCOME } from './accounts'
import {
  append,
  conversationOf,
  conversationsOf,
  findConversation,
  gateOf,
  isSpoken,
  latestSeq,
  otherOf,
  recordFor,
  stateOf,
  type Conversation,
  type Stored,
} from './conversations'
import { answerLater } from './replies'

/** The other end of a line, a socket or a test. */
export interface Peer {
  send(text: string): void
  close(): void
}

interface Line {
  peer: Peer
  write(what: object): void
  /** Who speaks comes from it alone. */
  token: string
}

const PAGE = 20
const HISTORY = 25
const LONGEST = 5000
const lines = new Set<Line>()
/** Whose line was just cut: they may come back, and nobody answers in their name. */
const cut = new Set<Line>()
const CUT_LASTS = 120_000

const speaker = ({ token }: Line): string => String(userOfChatToken(token)?.id ?? '')
const refused = (errCode: string, errMsg: string): ChatReply => ({ errCode, errMsg })

function tell(uid: string, conversation: Conversation, messages: Stored[]) {
  const news = { ...stateOf(uid), messages, conversations: [recordFor(uid, conversation)] }
  for (const line of lines) {
    if (!line.token) continue
    if (!speaker(line)) line.peer.close()
    else if (speaker(line) === uid) line.write({ news })
  }
}

/** Puts a message into the conversation of two and brings it to both. */
export function say(from: string, to: string, message: Partial<ChatMessage> & { type: string; body: unknown }): Stored {
  const conversation = conversationOf(from, to)
  const stored = append(conversation, from, message)
  for (const uid of new Set(conversation.members)) tell(uid, conversation, [stored])
  return stored
}

const adoptionOf = (source: ChatSource | undefined) => {
  const postId = Number(source?.post_id)
  return source?.scene === 'adoption' && Number.isSafeInteger(postId) && postId > 0 ? { scene: 'adoption', post_id: postId } : undefined
}

function send(uid: string, message: ChatMessage) {
  const conversation = findConversation(uid, message.conversation_id)
  if (!conversation) return refused('NOT_FOUND', '会话不存在')
  if (typeof message.unique_id !== 'string' || !message.unique_id) return refused('BAD_MESSAGE', '消息不完整，请重新发送')
  const known = conversation.messages.find(one => one.unique_id === message.unique_id)
  if (known && known.from_uid !== uid) return refused('BAD_MESSAGE', '消息编号已被使用，请重新发送')
  if (known) return { data: { _id: known._id, create_time: known.create_time, ...gateOf(conversation) } }

  const other = otherOf(conversation, uid)
  const text = message.type === 'text' && typeof message.body === 'string' && message.body.trim()
  const image = message.type === 'image' && typeof (message.body as { url?: unknown } | null)?.url === 'string'
  if (!text && !image) return refused('BAD_MESSAGE', '只能发送文字和图片')
  if (text && text.length > LONGEST) return refused('TOO_LONG', `消息不能超过${LONGEST}个字`)
  if (findUser(other)?.closed) return refused('NO_ACCOUNT', '对方账号已注销，消息无法送达')
  if (hasBlocked(findUser(uid), findUser(other))) return refused('BLOCKED', '你已拉黑对方，取消拉黑后可重新聊天')
  if (hasBlocked(findUser(other), findUser(uid))) return refused('BLOCKED', '对方已将你拉黑，消息无法送达')
  if (conversation.gate?.owner === uid) return refused('REPLY_GATE', '对方回复前仅可发送一条消息')

  const source = adoptionOf(message.chat_source) ?? adoptionOf(conversation.source)
  const spoken = conversation.messages.filter(isSpoken)
  if (source && other !== uid && !spoken.some(one => one.from_uid === other)) {
    conversation.gate = { owner: uid, source, setAt: Date.now() }
  }
  const { unique_id, type, body, client_create_time, chat_source } = message
  const stored = say(uid, other, { unique_id, type, body, client_create_time, chat_source })
  const isHere = [...lines, ...cut].some(line => speaker(line) === other)
  if (!isHere) answerLater(stored, (from, to, answer) => void say(from, to, { type: 'text', body: answer }))
  return { data: { _id: stored._id, create_time: stored.create_time, ...gateOf(conversation) } }
}

interface Asked extends Record<string, unknown> {
  after?: number
  before?: number | string
  conversation_id?: string
  source?: ChatSource
}

const newsAfter = (uid: string, after = latestSeq()) => {
  const changed = conversationsOf(uid).filter(({ order }) => order > after)
  const messages = changed.flatMap(one => one.messages.filter(({ _id }) => Number(_id) > after))
  return {
    ...stateOf(uid),
    conversations: changed.map(one => recordFor(uid, one)),
    messages: messages.toSorted((one, other) => Number(one._id) - Number(other._id)),
  }
}

/** What a signed-in user may ask. */
const calls: Record<string, (uid: string, asked: Asked) => object> = {
  sync: (uid, { after }) => newsAfter(uid, after),

  conversations(uid, { before = Infinity }) {
    const older = conversationsOf(uid).filter(({ order }) => order < Number(before))
    return { conversations: older.slice(0, PAGE).map(one => recordFor(uid, one)), hasMore: older.length > PAGE }
  },

  conversation(uid, asked) {
    const other = memberOf(asked.user_id ?? asked.to_uid ?? asked.friend_uid)
    const found = asked.conversation_id ? findConversation(uid, asked.conversation_id) : other && conversationOf(uid, String(other.id))
    if (!found) return {}
    found.source = adoptionOf(asked.source) ?? found.source
    if (other === AGENT && !found.messages.length) say(String(AGENT.id), uid, { type: 'text', body: WELCOME })
    return { conversation: recordFor(uid, found) }
  },

  history(uid, { conversation_id: id, before = Infinity }) {
    const older = findConversation(uid, id)?.messages.filter(({ _id }) => Number(_id) < Number(before)) ?? []
    return { messages: older.slice(-HISTORY), hasMore: older.length > HISTORY }
  },

  /** Up to the last message that the user has seen: another one may be on its way to them. */
  read(uid, { conversation_id: id, last }) {
    const conversation = findConversation(uid, id)
    if (!conversation) return refused('NOT_FOUND', '会话不存在')
    conversation.read.set(uid, Math.max(conversation.read.get(uid) ?? 0, Number(last) || 0))
    tell(uid, conversation, [])
    return {}
  },

  hide(uid, { conversation_id: id, hidden }) {
    const conversation = findConversation(uid, id)
    if (!conversation) return refused('NOT_FOUND', '会话不存在')
    if (hidden) {
      conversation.hidden.add(uid)
      // Else the total would count what no list shows any more.
      conversation.read.set(uid, latestSeq())
    } else conversation.hidden.delete(uid)
    tell(uid, conversation, [])
    return {}
  },

  file: (_, { id }) => (String(id).startsWith('/uploads/') ? { url: id } : refused('NOT_FOUND', '文件已过期')),
  send: (uid, asked) => send(uid, asked as unknown as ChatMessage),
}

function answerTo(line: Line, call: string, asked: Asked): object {
  if (call === 'login') {
    const opened = openChatSession((asked as unknown as ChatLogin).token)
    if (!opened) return refused('TOKEN_EXPIRED', '登录已过期，请重新登录')
    line.token = opened.token
    const { token, tokenExpired, user } = opened
    return { newToken: { token, tokenExpired }, user_id: String(user.id), ...stateOf(String(user.id)) }
  }
  if (call === 'resume') line.token = String(asked.token)
  const uid = speaker(line)
  if (!uid) return refused('SESSION_ENDED', '登录已过期，请重新登录')
  if (call === 'push') {
    keepPushClient(line.token, String(asked.push_clientid))
    return {}
  }
  if (call === 'resume') return newsAfter(uid, asked.after)
  return Object.hasOwn(calls, call) ? calls[call]!(uid, asked) : refused('UNKNOWN_CALL', '服务不支持这个操作')
}

/** Speaks with one client, who knows the service under `origin`, until its line is closed. */
export function connect(peer: Peer, origin = '') {
  const line: Line = { peer, write: what => peer.send(jsonFrom(origin, what)), token: '' }
  lines.add(line)
  return {
    receive(text: string) {
      try {
        const { id, call, data } = JSON.parse(text) as { id: number; call: string; data: Asked }
        line.write({ id, answer: answerTo(line, call, data) })
        if (line.token && !speaker(line)) peer.close()
      } catch (error) {
        console.error('a chat message could not be read', error)
        peer.close()
      }
    },
    closed() {
      lines.delete(line)
      if (!line.token) return
      cut.add(line)
      later(() => cut.delete(line), CUT_LASTS)
    },
  }
}
