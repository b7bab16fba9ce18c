import { computed, reactive, toRaw } from 'vue'

import { log } from '../log'
import type { ChatConversation, ChatConversationRecord, ChatMessage, ChatMessages, ReplyGate } from './types'

/** Marks that people don't see. */
const SIGNS = new Set(['read_msg', 'revoke_msg'])
export const isReadable = ({ type }: ChatMessage) => !SIGNS.has(type)

/** Somebody who was held back until the other side answers may write again. */
export const OPEN_GATE: ReplyGate = {
  reply_gate_active: false,
  reply_gate_scene: '',
  reply_gate_owner_uid: '',
  reply_gate_post_id: null,
  reply_gate_set_at: null,
}
const NO_ANSWERS = new Set([...SIGNS, 'system', 'action-card'])
export const isAnswer = ({ type, from_uid: from, group_id: group }: ChatMessage, own = '') =>
  Boolean(from && !group) && from !== own && !NO_ANSWERS.has(String(type).toLowerCase())

interface Service {
  ask<Answer>(call: string, data: object): Promise<Answer>
  unread(id: string): number
  isMuted(id: string): boolean
  isHidden(id: string): boolean
  hide(id: string, hidden: boolean): Promise<void>
  clearUnread(id: string): void
}

export function makeConversation(record: Omit<ChatConversationRecord, 'hidden'>, service: Service): ChatConversation {
  const { id } = record
  const conversation = reactive({
    ...record,
    note: computed((): string => noteOf(conversation.last)),
    time: computed((): number => conversation.last_msg_create_time),
    unread_count: computed(() => service.unread(id)),
    mute: computed(() => service.isMuted(id)),
    messages: makeMessages(before => service.ask('history', { conversation_id: id, before })),
    hidden: computed({
      get: () => service.isHidden(id),
      set: hidden =>
        void service.hide(id, hidden).catch((error: unknown) => log.warn('a conversation could not be shown or hidden', error)),
    }),
    hide: () => service.hide(id, true),
    clearUnread: () => service.clearUnread(id),
  }) as unknown as ChatConversation
  return conversation
}

function noteOf(last: ChatConversationRecord['last']): string {
  if (!last) return ''
  if (last.type === 'text') return String(last.body ?? '')
  return last.type === 'image' ? '[图片]' : '[卡片消息]'
}

/** One `unique_id` is one record, whichever way it comes. */
function makeMessages(load: (before: string | undefined) => Promise<{ messages: ChatMessage[]; hasMore: boolean }>): ChatMessages {
  const messages: ChatMessages = reactive({
    all: [] as ChatMessage[],
    // A thread can hold thousands, and what kind a message is never changes.
    visible: computed(() => messages.all.filter(message => isReadable(toRaw(message)))),
    byId: new Map<string, ChatMessage>(),
    hasMore: true,

    async loadOlder() {
      // One that was sent again may stand above older ones.
      const answer = await load(messages.all.find(({ _id, isRetries }) => _id && !isRetries)?._id)
      messages.hasMore = answer.hasMore
      return answer.messages
    },
    async addFront(list: ChatMessage[]) {
      const older = list.filter(({ unique_id: id }) => !messages.byId.has(id))
      // One change instead of one for every message that would move.
      messages.all = [...older, ...toRaw(messages.all)]
      for (const message of older) messages.byId.set(message.unique_id, message)
    },
    add(message: ChatMessage) {
      const known = messages.byId.get(message.unique_id)
      if (known) return Object.assign(known, message)
      messages.all.push(message)
      const live = messages.all.at(-1)!
      messages.byId.set(message.unique_id, live)
      return live
    },
    reset() {
      messages.all = []
      messages.byId.clear()
      messages.hasMore = true
    },
  }) as unknown as ChatMessages
  return messages
}
