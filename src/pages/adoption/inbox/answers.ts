import { fromJson, recordsOf } from '@/utils/record'
import { trimmed } from '@/utils/text'

import type { AdoptionIntention, IntentionAnswer } from '../intention'
import { fullPlaceOf } from '../post'

/** What was answered, ready to be read; answers without any words are left out. */
export const readAnswers = ({ answers }: AdoptionIntention) =>
  recordsOf<IntentionAnswer>(fromJson(answers))
    .map(({ question, value }) => ({
      question: trimmed(question),
      value: Array.isArray(value) ? value.map(trimmed).filter(Boolean).join('、') : trimmed(value),
    }))
    .filter(answer => answer.question || answer.value)
    .map((answer, index) => ({ ...answer, question: answer.question || `问题 ${index + 1}` }))

export const applicantPlace = (intention: AdoptionIntention) =>
  [fullPlaceOf(intention), trimmed(intention.address_detail)].filter(Boolean).join(' ') || '未补充'
