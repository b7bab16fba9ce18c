import { isRecord, recordsOf } from '@/utils/record'
import { trimmed } from '@/utils/text'

export const MOST_OPTIONS = 6
export const LEAST_OPTIONS = 2

/** A poll while it is written. */
export interface PollDraft {
  question: string
  options: { text: string }[]
}

export interface PollPayload {
  question: string
  options: string[]
}

const empty = () => ({ text: '' })

export const createEmptyPoll = (): PollDraft => ({ question: '', options: [empty(), empty()] })

/** A stored poll as the form shows it; there are always two lines to fill in. */
export function normalizePollForForm(poll: unknown): PollDraft | null {
  if (!isRecord(poll)) return null
  const question = trimmed(poll.question)
  const options = recordsOf(poll.options)
    .map(option => ({ text: trimmed(option.text || option.option_text) }))
    .filter(option => option.text)
    .slice(0, MOST_OPTIONS)
  if (!question && !options.length) return null
  while (options.length < LEAST_OPTIONS) options.push(empty())
  return { question, options }
}

/** What is sent of it; nothing until it is complete. */
export function getNormalizedPollPayload(poll: PollDraft | null): PollPayload | null {
  const question = trimmed(poll?.question)
  const options = [...new Set(poll?.options.map(option => trimmed(option.text)))].filter(Boolean)
  return question && options.length >= LEAST_OPTIONS && options.length <= MOST_OPTIONS ? { question, options } : null
}
