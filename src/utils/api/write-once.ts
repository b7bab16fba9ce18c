import { backendUrl } from '@/config/settings'
import { now, phone, type HttpMethod } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { timedId } from '@/utils/ids'

import { sendToBackend, type BackendAnswer } from './backend'
import { currentSession } from './session'

/** Whoever does the same again later than this means it anew. */
const FURTHER_TRY = 600_000
/** A gateway that can't reach the backend, or waits for it no longer: what became of the request isn't known. */
const NO_ANSWER = new Set([502, 503, 504])

interface Try {
  method: HttpMethod
  area: string
  key: string
  at: number
}

const unanswered = new Map<string, Try>()

/** A browser refuses a header that a backend at another origin doesn't allow. */
const knowsKeys = () => Boolean(import.meta.env.VITE_IDEMPOTENCY_KEY) || ['', phone.origin].includes(backendUrl())

/** These change the same things as another area does. */
const SAME_AREA = new Map([
  ['diaries', 'community'],
  ['pet-food-brand-comments', 'pet-food-brands'],
  ['product-orders', 'cart'],
])

/** What undoes a write has the same first word in its path, as "cart" of "/cart/add". */
function areaOf(path: string) {
  const [, first = ''] = path.split('/')
  return SAME_AREA.get(first) ?? first
}

/** An addition doesn't undo another one, nor a deletion a deletion. After anything else in its area the same write is meant anew. */
function forgetUndone(method: HttpMethod, path: string) {
  const area = areaOf(path)
  // An order takes its products out of the cart.
  const isChange = method === 'PUT' || method === 'PATCH' || path === '/product-orders'
  for (const [write, earlier] of unanswered) if (earlier.area === area && (isChange || earlier.method !== method)) unanswered.delete(write)
}

/**
 * Sends a write. One that gets no answer may have been done all the same: sent once more it carries the same key, by which
 * the backend knows it.
 */
export async function writeOnce(method: HttpMethod, path: string, data: object, header: Record<string, string>): Promise<BackendAnswer> {
  if (!knowsKeys()) return sendToBackend(method, path, data, header)
  const session = currentSession()
  const write = JSON.stringify([useAuthStore().userInfo?.id, method, path, data])
  const before = unanswered.get(write)
  const isFurtherTry = before !== undefined && now() - before.at < FURTHER_TRY
  if (!isFurtherTry) forgetUndone(method, path)
  const key = isFurtherTry ? before.key : timedId('w', '-', 12)
  unanswered.set(write, { method, area: areaOf(path), key, at: now() })
  const answer = await sendToBackend(method, path, data, { ...header, 'Idempotency-Key': key })
  // A token that has expired says nothing of an earlier try.
  const tokenRefused = answer.statusCode === 401 && Boolean(header.Authorization)
  // Nobody hears an answer that comes after the session.
  const isHeard = session === currentSession() && !tokenRefused && !NO_ANSWER.has(answer.statusCode)
  // The same may be on its way anew, under another key.
  if (isHeard && unanswered.get(write)?.key === key) unanswered.delete(write)
  return answer
}
