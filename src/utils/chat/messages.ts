import type { ChatMessage } from '@/phone'
import { momentOf } from '@/utils/dates'
import { fieldsOf, fromJson, type Fields } from '@/utils/record'

/** In milliseconds, 0 when there is none. */
export const timeOf = ({ create_time: sent, client_create_time: written }: Partial<ChatMessage>) => momentOf(sent) || momentOf(written) || 0

/** The body of a card: a record, or the text of one. */
export const cardBodyOf = ({ body }: Pick<ChatMessage, 'body'>): Fields => fieldsOf(fromJson(body))

export const formatBadgeCount = (count: number) => (count > 99 ? '99+' : String(count))
