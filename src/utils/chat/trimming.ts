import { watch } from 'vue'

import { phone, type ChatConversation } from '@/phone'

import { timeOf } from './messages'

const KEPT = 10

/** A conversation that was left keeps its end; whoever comes back loads the rest again. */
export function trimLeftConversationMessages() {
  watch(
    () => phone.chat.currentConversationId,
    (_, left) => left && trimUnlessAlive(left),
  )
}

/** For a page that lets go of its conversation after it was left. */
function trimUnlessAlive(id: string) {
  if (phone.chat.ext.aliveChatConversationIds?.includes(id) || phone.chat.currentConversationId === id) return
  const conversation = phone.chat.findConversation(id)
  if (conversation) trim(conversation.messages)
}

export function trim(messages: Pick<ChatConversation['messages'], 'all' | 'visible' | 'byId' | 'hasMore'>) {
  if (messages.visible.length <= KEPT) return
  const since = timeOf(messages.visible.at(-KEPT)!)
  // No older page brings back a message that never reached the service, or that reached it later than those below it.
  const cut = messages.all.findIndex(message => message.state !== 100 || timeOf(message) >= since)
  messages.hasMore = true
  for (const { unique_id: id } of messages.all.slice(0, cut)) messages.byId.delete(id)
  messages.all = messages.all.slice(cut)
}

/** While a page of a conversation is open, its messages stay. */
export function keepAlive(id: string) {
  ;(phone.chat.ext.aliveChatConversationIds ??= []).push(id)
}
export function letGo(id: string) {
  const alive = phone.chat.ext.aliveChatConversationIds ?? []
  const index = alive.indexOf(id)
  if (index >= 0) alive.splice(index, 1)
  trimUnlessAlive(id)
}
