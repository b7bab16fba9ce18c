import { beginOf } from '@/utils/text'

import { getNormalizedPollPayload, type PollDraft } from './poll'

export const LONGEST_TEXT = 600
const LONGEST_TITLE = 30

type Visibility = 'public' | 'private'

const PRIVATE = ['private', 'hidden', '0', 'false']

/** Backend and older drafts say it in words, numbers and flags, and these in words too. */
export const resolveVisibility = (value: unknown): Visibility => (PRIVATE.includes(String(value).toLowerCase()) ? 'private' : 'public')

export function generateTitle(text: string, cut = '...'): string {
  const title = text.trim()
  return title.length > LONGEST_TITLE ? beginOf(title, LONGEST_TITLE) + cut : title || '养宠分享'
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
