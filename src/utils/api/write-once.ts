import { backendUrl } from '@/config/settings'
import { now, phone, type HttpMethod } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { timedId } from '@/utils/ids'

import { sendToBackend, type BackendAnswer } from './backend'

/** Whoever does the same again later than this means it anew. */
const FURTHER_TRY = 600_000
/** A gateway that can't reach the backend, or waits for it no longer: what became of the request isn't known. */
const NO_ANSWER = new Set([502, 503, 504])

interface Try {
  path: string
  key: string
  at: number
  /** It can still be answered. */
  underWay: boolean
}

const unanswered = new Map<string, Try>()

/** A browser refuses a header that a backend at another origin doesn't allow. */
const knowsKeys = () => Boolean(import.meta.env.VITE_IDEMPOTENCY_KEY) || ['', phone.origin].includes(backendUrl())

const holds = (outer: string, inner: string) => `${inner}/`.startsWith(`${outer}/`)

/** Once something else is done to the same thing, an earlier change to it is meant anew: off, on, and off again. */
function forgetAround(path: string) {
  for (const [write, { path: other, underWay }] of unanswered)
    if (!underWay && (holds(path, other) || holds(other, path))) unanswered.delete(write)
}

/**
 * Sends a write. One that gets no answer may have been done all the same: sent once more it carries the same key, by which
 * the backend knows it.
 */
export async function writeOnce(method: HttpMethod, path: string, data: object, header: Record<string, string>): Promise<BackendAnswer> {
  if (!knowsKeys()) return sendToBackend(method, path, data, header)
  const write = JSON.stringify([useAuthStore().userInfo?.id, method, path, data])
  const before = unanswered.get(write)
  const isFurtherTry = before !== undefined && now() - before.at < FURTHER_TRY
  if (!isFurtherTry) forgetAround(path)
  const sent: Try = { path, key: isFurtherTry ? before.key : timedId('w', '-', 12), at: now(), underWay: true }
  unanswered.set(write, sent)
  try {
    const answer = await sendToBackend(method, path, data, { ...header, 'Idempotency-Key': sent.key })
    // A token that has expired says nothing of an earlier try.
    const tokenRefused = answer.statusCode === 401 && Boolean(header.Authorization)
    if (!tokenRefused && !NO_ANSWER.has(answer.statusCode)) unanswered.delete(write)
    return answer
  } finally {
    sent.underWay = false
  }
}
