import { buildTopicSegments, findActiveTopic, normalizeTopicName } from '@/utils/community/topic'

const LONGEST_NAME = 30

interface TextPiece {
  text: string
  isTopic: boolean
}

/** The text in the pieces in which the editor colours it; a hash sign at the end begins a topic. */
export function piecesOf(text: string): TextPiece[] {
  const pieces = buildTopicSegments(text).map(({ text: piece, isTopic }) => ({ text: piece, isTopic }))
  const active = findActiveTopic(text)
  const last = pieces.at(-1)!
  if (!active || active.keyword || last.isTopic) return pieces
  const hash = text.slice(active.start)
  return [...pieces.slice(0, -1), { text: last.text.slice(0, -hash.length), isTopic: false }, { text: hash, isTopic: true }]
}

/** What is written where, as positions in the text. */
export interface TextChange {
  from: number
  to: number
  insert: string
}

/** Puts a topic at the end of the text, apart from what stands there. */
export function appendTopic(text: string, given: string): TextChange | null {
  const name = normalizeTopicName(given)
  const gap = text && !/\s$/.test(text) ? ' ' : ''
  return name ? { from: text.length, to: text.length, insert: `${gap}#${name} ` } : null
}

/** Finishes the topic that is being typed at the end of the text; without one the new topic is put there. */
export function replaceActiveTopic(text: string, given: string): TextChange | null {
  const name = normalizeTopicName(given)
  const active = findActiveTopic(text)
  if (!name || name.length > LONGEST_NAME) return null
  return active ? { from: active.start, to: active.end, insert: `#${name} ` } : appendTopic(text, name)
}
