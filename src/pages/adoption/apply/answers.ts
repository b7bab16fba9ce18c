import { fieldsOf, recordsOf } from '@/utils/record'
import { trimmed } from '@/utils/text'

import type { IntentionAnswer } from '../intention'
import type { AdoptionQuestion } from '../post'

/** A question with its choices read. */
export interface Question extends Omit<AdoptionQuestion, 'options'> {
  options: string[]
}
type Value = string | string[]
export type Answers = Record<string, Value>

const texts = (values: unknown[]) => values.map(trimmed).filter(Boolean)

export function parseQuestionOptions({ options }: Pick<AdoptionQuestion, 'options'>): string[] {
  if (Array.isArray(options)) return options.map(String)
  if (typeof options !== 'string' || !options.trim()) return []
  try {
    const list: unknown = JSON.parse(options)
    return Array.isArray(list) ? texts(list) : []
  } catch {
    return texts(options.split(','))
  }
}

export const noAnswer = ({ question_type }: Pick<Question, 'question_type'>): Value => (question_type === 'multi' ? [] : '')

const isAnswered = (value: Value) => (Array.isArray(value) ? value.length > 0 : value.trim() !== '')

export const isMissing = ({ id, is_required }: Question, answers: Answers) => Boolean(is_required) && !isAnswered(answers[id] ?? '')

export const buildAnswersPayload = (questions: Question[], answers: Answers): IntentionAnswer[] =>
  questions.map(question => ({
    question_id: question.id,
    question: question.question_text,
    type: question.question_type,
    value: answers[question.id] ?? noAnswer(question),
  }))

/** A choice that isn't offered any more is no answer: nobody would see it, nor could take it back. */
function fitting({ question_type: type, options }: Question, value: unknown): Value {
  const offered = (text: string) => (options.length ? options.filter(option => option.trim() === text) : [text])
  if (type === 'multi') return texts([value].flat()).flatMap(offered)
  if (type === 'single') return offered(trimmed(Array.isArray(value) ? value[0] : value))[0] ?? ''
  return trimmed(Array.isArray(value) ? value.join(',') : value)
}

/** What was answered before, for the questions of today: found by their id, else by their words. */
export function resolveCachedAnswers(questions: Question[], cached: unknown): Answers {
  const words = (text: unknown) => trimmed(text).toLowerCase()
  const known = recordsOf(cached)
  const byId = new Map(known.filter(one => one.question_id !== undefined).map(one => [String(one.question_id), one]))
  const byWords = new Map(known.filter(one => words(one.question)).map(one => [words(one.question), one]))
  return Object.fromEntries(
    questions.map(question => {
      const { value } = fieldsOf(byId.get(String(question.id)) ?? byWords.get(words(question.question_text)))
      return [question.id, value === undefined || value === null ? noAnswer(question) : fitting(question, value)]
    }),
  )
}
