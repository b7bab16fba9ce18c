import { recordsOf } from '@/utils/record'
import { trimmed } from '@/utils/text'

import type { AdoptionIntention, IntentionAnswer } from '../intention'
import { fullPlaceOf } from '../post'

function listed(answers: AdoptionIntention['answers']): IntentionAnswer[] {
  if (typeof answers !== 'string') return recordsOf(answers)
  try {
    return recordsOf(JSON.parse(answers))
  } catch {
    return []
  }
}

/** What was answered, ready to be read; answers without any words are left out. */
export const readAnswers = ({ answers }: AdoptionIntention) =>
  listed(answers)
    .map(({ question, value }) => ({
      question: trimmed(question),
      value: Array.isArray(value) ? value.map(trimmed).filter(Boolean).join('、') : trimmed(value),
    }))
    .filter(answer => answer.question || answer.value)
    .map((answer, index) => ({ ...answer, question: answer.question || `问题 ${index + 1}` }))

export const applicantPlace = (intention: AdoptionIntention) =>
  [fullPlaceOf(intention), trimmed(intention.address_detail)].filter(Boolean).join(' ') || '未补充'
