import { now, phone, topPage, type ChatEvent, type ChatMessage } from '@/phone'
import { firstText } from '@/utils/text'

import { cardBodyOf, timeOf } from './messages'

export interface OnlinePopupPayload {
  title: string
  content: string
  conversationId: string
  msgId: string
  createTime: number
}

/** A banner can also say when, and show a picture or a few signs at its end. */
export interface OnlinePopupExtras {
  timeText?: string
  time?: string
  thumbSrc?: string
  image?: string
  avatar?: string
  thumbText?: string
}

export interface OnlinePopup {
  push(payload: OnlinePopupPayload): void
}

const MOST_SEEN = 300
const MOST_WAITING = 20
/** What is older than the app's last return by more than this came while nobody looked. */
const BACKFILL = 5000

const CHAT_PREVIEW_FALLBACK_TEXT = '[新消息]'
const CHAT_PREVIEW_TYPE_TEXTS = new Map([
  ['image', '[图片]'],
  ['sound', '[语音]'],
  ['video', '[视频]'],
  ['file', '[文件]'],
  ['location', '[位置]'],
])

const hosts = new Set<OnlinePopup>()
let waiting: OnlinePopupPayload[] = []

/** Each page's header brings one. Answers how to take it out again. */
export function registerOnlinePopupHost(host: OnlinePopup) {
  hosts.add(host)
  for (const payload of waiting) host.push(payload)
  waiting = []
  return () => void hosts.delete(host)
}

export function pushOnlineMessagePopup(payload: OnlinePopupPayload) {
  if (hosts.size) for (const host of hosts) host.push(payload)
  else if (waiting.length < MOST_WAITING) waiting.push(payload)
}

export const forgetWaitingPopups = () => void (waiting = [])

export function resolvePopupContent(message: Partial<ChatMessage>, pushed: { content?: string } = {}): string {
  const type = firstText(message.type).toLowerCase()
  if (type === 'action-card') {
    const { title, content, desc } = cardBodyOf({ body: message.body })
    return firstText(title, content, desc) || CHAT_PREVIEW_FALLBACK_TEXT
  }
  if (type && type !== 'text') return CHAT_PREVIEW_TYPE_TEXTS.get(type) ?? CHAT_PREVIEW_FALLBACK_TEXT
  return firstText(message.body, pushed.content) || CHAT_PREVIEW_FALLBACK_TEXT
}

/** Which messages deserve a banner, and which were told of before. */
export function newMessageFilter() {
  const seen = new Set<string>()
  let visible = true
  let shownAt = 0

  const isBackfill = (message: ChatMessage) => {
    const time = timeOf(message)
    return time > 0 && shownAt > 0 && time < shownAt - BACKFILL
  }

  return {
    appShown() {
      visible = true
      shownAt = now()
    },
    appHidden: () => void (visible = false),

    shouldHandleRealtimeMessage(message: ChatMessage, event: Pick<ChatEvent, 'type'> = {}): boolean {
      const { chat } = phone
      const id = String(message.conversation_id ?? '')
      return !(
        !visible ||
        event.type === 'click' ||
        !id ||
        topPage()?.route.startsWith('pages/im') ||
        String(message.from_uid ?? '') === String(chat.currentUser?._id ?? '') ||
        isBackfill(message) ||
        !chat.isReadable(message) ||
        chat.isMuted(message) ||
        chat.findConversation(id)?.mute ||
        id === chat.currentConversationId
      )
    },

    /** True for a message that comes for the first time. */
    markOnlineMsgSeen(message: ChatMessage): boolean {
      const key = firstText(message._id, message.unique_id) || [message.conversation_id, message.from_uid, timeOf(message)].join(':')
      if (seen.has(key)) return false
      seen.add(key)
      if (seen.size > MOST_SEEN) seen.delete(seen.values().next().value!)
      return true
    },

    isSystemNotificationWanted: (message: ChatMessage) => !visible || isBackfill(message),
  }
}

/** While the app is in front, a message of another conversation shows as a banner and not as a notification of the system. */
export function announceNewMessages() {
  const filter = newMessageFilter()
  phone.lifecycle.onShow(filter.appShown)
  phone.lifecycle.onHide(filter.appHidden)

  phone.chat.onMessage(event => {
    const { data: message, title, content } = event.data.payload
    if (!filter.shouldHandleRealtimeMessage(message, event) || !filter.markOnlineMsgSeen(message)) return
    const conversation = phone.chat.findConversation(message.conversation_id)
    pushOnlineMessagePopup({
      title: firstText(message.nickname, conversation?.user_info?.nickname, conversation?.title, title, '新消息'),
      content: resolvePopupContent(message, { content }),
      conversationId: String(message.conversation_id),
      msgId: String(message._id ?? ''),
      createTime: timeOf(message) || now(),
    })
  })

  phone.runtime?.filterNotifications?.(({ payload }) => {
    const { type, data } = (payload ?? {}) as Partial<ChatEvent['data']['payload']>
    if (type !== 'chat-message' || !data) return true
    return filter.isSystemNotificationWanted(data)
  })
}
