import { backendUrl } from '@/config/settings'
import { now, phone, type HttpMethod } from '@/phone'
import { timedId } from '@/utils/ids'

import { sendToBackend, type BackendAnswer } from './backend'

/** Whoever does the same again later than this means it anew. */
const FURTHER_TRY = 600_000
/** A gateway that can't reach the backend, or waits for it no longer: what became of the request isn't known. */
const NO_ANSWER = new Set([502, 503, 504])

const unanswered = new Map<string, { key: string; at: number }>()

/** A browser refuses a header that a backend at another origin doesn't allow. */
const knowsKeys = () => Boolean(import.meta.env.VITE_IDEMPOTENCY_KEY) || ['', phone.origin].includes(backendUrl())

/**
 * Sends a write. One that gets no answer may have been done all the same: sent once more it carries the same key, by which
 * the backend knows it.
 */
export async function writeOnce(method: HttpMethod, path: string, data: object, header: Record<string, string>): Promise<BackendAnswer> {
  if (!knowsKeys()) return sendToBackend(method, path, data, header)
  const write = JSON.stringify([method, path, data])
  const before = unanswered.get(write)
  const key = before && now() - before.at < FURTHER_TRY ? before.key : timedId('w', '-', 12)
  unanswered.set(write, { key, at: now() })
  const answer = await sendToBackend(method, path, data, { ...header, 'Idempotency-Key': key })
  if (!NO_ANSWER.has(answer.statusCode)) unanswered.delete(write)
  return answer
}
