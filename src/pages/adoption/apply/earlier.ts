import { now } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { fieldsOf, fromJson, isRecord } from '@/utils/record'

import type { IntentionAnswer } from '../intention'
import { manualLocationFrom, type ManualLocation } from '../place'

/** What a user last answered, offered with every further application. */
interface AdoptionIntentionCache {
  answers: IntentionAnswer[]
  intro: string
  location: ManualLocation
  savedAt?: number
}

const keyOfUser = () => `adoptionIntentionCache:${useAuthStore().userInfo?.id ?? 'guest'}`

export function readEarlierApplication(): AdoptionIntentionCache | undefined {
  const { answers, intro, location, savedAt } = fieldsOf(fromJson(readStorage(keyOfUser())))
  if (!Array.isArray(answers)) return undefined
  return {
    answers: answers.filter(isRecord),
    intro: String(intro ?? '').trim(),
    location: manualLocationFrom(fieldsOf(location)),
    savedAt: Number(savedAt) || undefined,
  }
}

export const keepApplication = (application: AdoptionIntentionCache) => writeStorage(keyOfUser(), { ...application, savedAt: now() })
