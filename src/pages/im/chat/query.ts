import type { ChatConversationQuery, ChatSource, Query } from '@/phone'
import { safeDecode } from '@/utils/paths'

const IDS = ['user_id', 'to_uid', 'friend_uid', 'group_id', 'conversation_id'] as const

/** A value that was written as JSON comes back as it was. An id stays as it stands, also one that reads like a number. */
export function parseRouteParam(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    const parsed: unknown = JSON.parse(value)
    return typeof parsed === 'number' ? value : parsed
  } catch {
    return value
  }
}

/** The animal that a chat is about. */
function adoptionSourceOf(postId: unknown): ChatSource | undefined {
  const id = Number(postId)
  return Number.isSafeInteger(id) && id > 0 ? { scene: 'adoption', post_id: id } : undefined
}

/** What the page's address asks the chat for. */
export function lookupOf(query: Query): ChatConversationQuery {
  const ids = IDS.map(key => [key, parseRouteParam(safeDecode(query[key]))] as const)
    .map(([key, value]) => [key, typeof value === 'string' ? value.trim() : value] as const)
    .filter(([, value]) => value)
  const source = adoptionSourceOf(safeDecode(query.adoption_post_id))
  return { ...Object.fromEntries(ids), ...(source && { source }) }
}
