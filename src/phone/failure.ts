import type { PhoneAnswer, PhoneFailure } from './types'

/** A failure of the phone, as a record that callers read by `errMsg`. */
export const failure = (errMsg: string): PhoneFailure => ({ errMsg })

/** How an operation of the phone tells that it worked. */
export const success = (operation: string): PhoneAnswer => ({ errMsg: `${operation}:ok` })

/** What went wrong, in words, whatever was thrown. */
export function words(error: unknown): string {
  if (error instanceof Error) return error.message
  if (typeof error === 'object' && error && 'errMsg' in error) return String(error.errMsg)
  return String(error)
}
