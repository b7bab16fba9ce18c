import { getNormalizedPollPayload, type PollDraft } from './poll'

export const LONGEST_TEXT = 600
const LONGEST_TITLE = 30

type Visibility = 'public' | 'private'

/** Backend and older drafts say it in words, numbers and flags. */
export function resolveVisibility(value: unknown): Visibility {
  if (typeof value === 'string') return ['private', 'hidden'].includes(value.toLowerCase()) ? 'private' : 'public'
  return value === 0 || value === false ? 'private' : 'public'
}

export function generateTitle(text: string, cut = '...'): string {
  const title = text.trim()
  // An emoji takes two characters, and half of one is none.
  const begin = title.slice(0, LONGEST_TITLE).replace(/[\uD800-\uDBFF]$/, '')
  return title.length > LONGEST_TITLE ? begin + cut : title || '养宠分享'
}

interface Entry {
  content: string
  images: number
  poll: PollDraft | null
  /** The poll of a post that exists stays as it is. */
  editing: boolean
}

/** Whether there is something to send, and nothing half done. */
export function isReadyToSend({ content, images, poll, editing }: Entry): boolean {
  const { length } = content.trim()
  const hasPoll = poll !== null && (editing || getNormalizedPollPayload(poll) !== null)
  return (!poll || hasPoll) && length <= LONGEST_TEXT && (length > 0 || images > 0 || hasPoll)
}
