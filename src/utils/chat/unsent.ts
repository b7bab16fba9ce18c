import { phone, type ChatConversation, type ChatMessage } from '@/phone'

/** Own messages that had not arrived, as far as known, when their writer's session ended. */
let waiting: ChatMessage[] = []

const isOwn = ({ from_uid: from }: ChatMessage) => from === phone.chat.currentUser?._id

/** Before a sign-out empties the threads. */
export function keepUnsent() {
  const all = phone.chat.conversations.list.flatMap(({ messages }) => messages.all)
  waiting.push(...all.filter(message => message.state !== 100 && isOwn(message)))
}

/** Back with their writer they stand in the thread again, to be sent once more. What had arrived is there already. */
export function putBackUnsent({ id, messages }: ChatConversation) {
  const belongs = (message: ChatMessage) => message.conversation_id === id && isOwn(message)
  for (const message of waiting.filter(belongs)) if (!messages.byId.has(message.unique_id)) messages.add(message)
  waiting = waiting.filter(message => !belongs(message))
}
