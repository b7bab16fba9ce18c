import { watch } from 'vue'

import { phone, type ChatConversation } from '@/phone'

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
  const pivot = messages.all.indexOf(messages.visible.at(-KEPT)!)
  // A message that never reached the service can't be loaded again.
  const unsent = messages.all.findIndex(({ state }) => state !== 100)
  const cut = unsent < 0 ? pivot : Math.min(pivot, unsent)
  messages.hasMore = true
  for (const { unique_id: id } of messages.all.slice(0, Math.max(0, cut))) messages.byId.delete(id)
  messages.all = messages.all.slice(Math.max(0, cut))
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
