import { phone } from '@/phone'

import { sendToBackend } from './backend'
import { peekAccessToken } from './session'

/** Posts what no user waits for: with the token at hand, and without restore, refresh, retry or a word on the screen. */
export function postInBackground(path: string, data: object) {
  const token = tokenAtHand()
  return sendToBackend('POST', path, data, token ? { Authorization: `Bearer ${token}` } : {}, phone.request)
}

/** A report can come from before the stores are there. */
function tokenAtHand(): string {
  try {
    return peekAccessToken()
  } catch {
    return ''
  }
}
