import dayjs from 'dayjs'

import type { ChatMessage } from '@/phone'
import { fieldsOf, isRecord, type Fields } from '@/utils/record'

const SECONDS_BELOW = 1e12

/** A time as milliseconds, 0 when there is none: some are in seconds, some are texts. */
export function normalizeTimestampValue(value: unknown): number {
  const text = String(value ?? '').trim()
  if (!text) return 0
  const number = typeof value === 'number' || /^\d+$/.test(text) ? Number(text) : Number.NaN
  if (Number.isFinite(number)) return number < SECONDS_BELOW ? number * 1000 : number
  return dayjs(text).valueOf() || 0
}

export const timeOf = ({ create_time: sent, client_create_time: written }: Partial<ChatMessage>) =>
  normalizeTimestampValue(sent) || normalizeTimestampValue(written)

/** The body of a card: a record, or the text of one. */
export function cardBodyOf({ body }: Pick<ChatMessage, 'body'>): Fields {
  if (typeof body !== 'string') return fieldsOf(body)
  try {
    const parsed: unknown = JSON.parse(body)
    return isRecord(parsed) ? parsed : {}
  } catch {
    return {}
  }
}

export const formatBadgeCount = (count: number) => (count > 99 ? '99+' : String(count))
