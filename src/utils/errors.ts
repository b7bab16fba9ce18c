import { words } from '@/phone'

import { fieldsOf } from './record'

/** Where a failure says what was wrong: in the backend's data, or in its own message. */
type Place = 'data' | 'message'

/** What to tell the user of a failure: its own words, taken from the first of these places that has some, else the page's. */
export function errorText(error: unknown, fallback: string, places: readonly Place[] = ['data', 'message']): string {
  const { data, message } = fieldsOf(error)
  const own = { data: text(fieldsOf(data).message), message: text(message) }
  return places.map(place => own[place]).find(Boolean) ?? fallback
}

/** The session has ended, or the request came too slowly, too early or too often. */
const NOT_NOW = new Set([401, 408, 425, 429])

/** The backend said no. A lost or unreadable answer, a fault of its own or a "not now" says nothing of what was asked. */
export function wasRefused(error: unknown): boolean {
  const status = Number(fieldsOf(error).statusCode)
  return status >= 400 && status < 500 && !NOT_NOW.has(status)
}

/** The phone could not do it, or got no answer; its own words, as "uploadFile:fail timeout", are for the log. */
export const isPhoneFailure = (error: unknown) => /^\w+:fail\b/.test(words(error))

const text = (value: unknown) => (typeof value === 'string' && !isPhoneFailure(value) ? value.trim() : '')
