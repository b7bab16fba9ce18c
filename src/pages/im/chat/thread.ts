import { toRaw } from 'vue'

import { now, type ChatMessage } from '@/phone'
import { timeOf } from '@/utils/chat/messages'
import { formatTime } from '@/utils/dates'

export type ThreadItem = { key: string; time: number } | { key: string; message: ChatMessage }

const DAY = 86_400_000
const PAUSE = 30 * 60_000
const SHORT_PAUSE = 2 * 60_000

const isSameDay = (one: number, other: number) => Math.abs(one - other) < DAY && new Date(one).getDate() === new Date(other).getDate()
const isCard = ({ type }: ChatMessage) => type === 'action-card'

/** A time stands above the first message, one of another day, and one that came after a pause. */
export function shouldShowTimeDivider(message: ChatMessage, previous?: ChatMessage): boolean {
  const time = timeOf(message)
  if (!previous || !time) return !previous
  const before = timeOf(previous)
  if (!before || !isSameDay(time, before)) return true
  const pause = time - before
  const turns = !isCard(message) && !isCard(previous) && String(message.from_uid).trim() !== String(previous.from_uid).trim()
  return pause >= PAUSE || (pause >= SHORT_PAUSE && turns)
}

export function formatDividerLabel(time: number): string {
  if (!time) return ''
  return isSameDay(time, now()) ? formatTime(time, '[今天] HH:mm') : formatTime(time, 'M月D日 HH:mm')
}

export function buildThreadItems(messages: ChatMessage[]): ThreadItem[] {
  const items: ThreadItem[] = []
  let previous: ChatMessage | undefined
  for (const message of messages) {
    // Read past the observer: a thread can hold thousands.
    const raw = toRaw(message)
    const id = raw.unique_id || raw._id || raw.client_create_time
    if (shouldShowTimeDivider(raw, previous)) items.push({ key: `time-${id}`, time: timeOf(raw) })
    items.push({ key: `message-${id}`, message })
    previous = raw
  }
  return items
}
