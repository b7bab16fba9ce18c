import { now, type ChatMessage } from '@/phone'
import { cardBodyOf, timeOf } from '@/utils/chat/messages'
import { formatTime } from '@/utils/dates'
import { withQuery } from '@/utils/paths'
import { fieldsOf } from '@/utils/record'
import { firstText } from '@/utils/text'

export interface InteractionMessage {
  id: string
  event: string
  actorId: string | null
  actorName: string
  actorAvatar: string
  summary: string
  postSummary: string
  time: number
  cover: string
  actionUrl: string
}

/** Somebody liked or answered what the user wrote; nothing for any other message of the account. */
export function normalizeInteractionMessage(message: ChatMessage): InteractionMessage | undefined {
  const card = cardBodyOf(message)
  if (card.category !== 'community-interaction') return undefined
  const [actor, post, comment, action] = [card.actor, card.post, card.comment, card.action].map(fieldsOf)
  const postId = firstText(post!.id)
  const event = firstText(card.event, 'comment')
  const time = timeOf(message) || now()
  return {
    id: firstText(message.unique_id, message._id, `${event}-${time}`),
    event,
    actorId: firstText(actor!.id) || null,
    actorName: firstText(actor!.nickname, '匿名用户'),
    actorAvatar: firstText(actor!.avatar, '/static/icons/default-avatar.png'),
    summary: firstText(comment!.summary, comment!.content, card.content),
    postSummary: firstText(post!.summary),
    time,
    cover: firstText(post!.image),
    actionUrl: firstText(action!.url, postId && withQuery('/pages/community/detail', { id: postId })),
  }
}

export function formatInteractionTime(time: number): string {
  const thisYear = formatTime(time, 'YYYY') === formatTime(now(), 'YYYY')
  return formatTime(time, thisYear ? 'MM月DD日 HH:mm' : 'YYYY年MM月DD日 HH:mm')
}
