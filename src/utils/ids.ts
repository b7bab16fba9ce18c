import { now } from '@/phone'

export const randomPart = (length: number) =>
  Array.from(crypto.getRandomValues(new Uint8Array(length)), byte => (byte % 36).toString(36)).join('')

/** An id that no other phone makes: `timedId('ev', '_', 8)` gives "ev_<time>_<8 random characters>". */
export const timedId = (prefix: string, mark: string, length: number) => [prefix, now().toString(36), randomPart(length)].join(mark)

/** The whole number that a value begins with, when it is above 0. */
export function toPositiveId(value: unknown): number | null {
  const id = Number.parseInt(String(value), 10)
  return id > 0 ? id : null
}
