import type { ChatConversation } from '@/phone'
import type { AccountUser } from '@/stores/im'
import { formatBadgeCount } from '@/utils/chat/messages'
import { firstText } from '@/utils/text'

export type ConversationKind = 'official' | 'service' | 'user'
type Shown = Pick<ChatConversation, 'id' | 'friend_uid' | 'user_info' | 'title' | 'note' | 'unread_count' | 'avatar_file'>

/** Who of the people in the chat belongs to the platform. */
export interface Directory {
  isSystemAccount(uid: unknown): boolean
  isCustomerServiceAccount(uid: unknown): boolean
  systemAccountUsers: AccountUser[]
  customerServiceUsers: AccountUser[]
}

export const CONVERSATION_AVATAR_PRESETS = [
  { text: '🐾', background: '#D1F0C2' },
  { text: '🐕', background: '#D6E8FF' },
  { text: '🐱', background: '#FCE4EC' },
  { text: '🦴', background: '#FFF1DB' },
  { text: '🐈', background: '#E8E3FF' },
] as const

const TOKENS = {
  official: { text: '官', background: 'linear-gradient(135deg, #FFA015 0%, #E07800 100%)', color: '#FFFFFF' },
  service: { text: '服', background: 'linear-gradient(135deg, #0289C9 0%, #005FA0 100%)', color: '#FFFFFF' },
}
const TAGS = { official: '官方', service: '客服', user: '' }

export const peerIdOf = ({ friend_uid: friend, user_info: user }: Pick<ChatConversation, 'friend_uid' | 'user_info'>) =>
  firstText(friend, user?._id, user?.id)

export const avatarOf = (user?: AccountUser) => firstText(user?.avatar, user?.avatar_file?.url)

export function getConversationType(conversation: Shown, directory: Directory): ConversationKind {
  const peer = peerIdOf(conversation)
  if (directory.isCustomerServiceAccount(peer)) return 'service'
  return directory.isSystemAccount(peer) ? 'official' : 'user'
}

export function hashString(text: string): number {
  let hash = 0
  for (let index = 0; index < text.length; index += 1) hash = ((hash << 5) - hash + text.charCodeAt(index)) | 0
  return Math.abs(hash)
}

/** The same person always has the same picture. */
export function getFallbackAvatarPreset({ friend_uid: friend, user_info: user, id, title }: Shown) {
  const key = firstText(friend, user?._id, id, title, user?.nickname)
  return { ...CONVERSATION_AVATAR_PRESETS[hashString(key) % CONVERSATION_AVATAR_PRESETS.length]!, color: '#111111' }
}

/** Notes of the platform begin with a mark in brackets, "[system|订单|已发货]"; people read it without the first part. */
export function formatConversationNote(note: string, kind: ConversationKind): string {
  const [, head = '', rest = ''] = /^\[([^\]]+)\]([^]*)$/.exec(note) ?? []
  const parts = head
    .split('|')
    .map(part => part.trim())
    .filter(Boolean)
  if (!parts.length) return note
  const [tag, label] = parts.length > 1 ? [parts[0]!, parts.slice(1).join(' | ')] : ['', parts[0]!]
  return kind === 'official' || /system|系统/i.test(tag) ? `[${label}]${rest.trim()}` : note
}

export function buildConversationUiModel(conversation: Shown, directory: Directory, timeText: string) {
  const kind = getConversationType(conversation, directory)
  const { avatar_file: file, user_info: user, unread_count: unread } = conversation
  const accounts = { official: directory.systemAccountUsers, service: directory.customerServiceUsers, user: [] }[kind]
  const account = accounts.find(one => [one.id, one._id].some(id => id !== undefined && String(id) === peerIdOf(conversation)))
  return {
    id: firstText(conversation.id, conversation.friend_uid, user?._id),
    kind,
    deletable: kind === 'user',
    title: firstText(conversation.title, user?.nickname) || '未知会话',
    // More never fits into a row, and a message can be a million characters long.
    preview: formatConversationNote(conversation.note, kind).slice(0, 100) || '暂无聊天记录',
    timeText,
    unreadKind: unread > 1 ? 'count' : unread === 1 ? 'dot' : '',
    unreadLabel: formatBadgeCount(unread),
    avatar: firstText(file?.url, user?.avatar_file?.url, user?.avatar, avatarOf(account)),
    token: kind === 'user' ? getFallbackAvatarPreset(conversation) : TOKENS[kind],
    tag: TAGS[kind],
  }
}

export type ConversationRowModel = ReturnType<typeof buildConversationUiModel>
