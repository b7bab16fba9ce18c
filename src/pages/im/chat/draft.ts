import { ref, watch, type Ref } from 'vue'

import { phone, type ChatConversation } from '@/phone'

/** By the user and the conversation: one phone can have several users. */
const drafts = new Map<string, string>()

/** What the user is typing into a conversation; it waits there when they leave before it is sent. */
export function useDraft(conversation: Readonly<Ref<ChatConversation | undefined>>) {
  const text = ref('')
  watch([conversation, text], ([own], [before]) => {
    if (!own) return
    const key = `${phone.chat.currentUser?._id} ${own.id}`
    if (own !== before) text.value ||= drafts.get(key) ?? ''
    drafts.set(key, text.value)
  })
  return text
}
