export const trimmed = (value: unknown) => String(value ?? '').trim()

/** A value as one trimmed line of at most `max` characters; 0 sets no limit. */
export function clipText(value: unknown, max = 0): string {
  const line = trimmed(value).replace(/[\r\n\t]+/g, ' ')
  return max > 0 ? line.slice(0, max) : line
}

/** The first of these that says something, trimmed. A record or a list is no text, whatever the other side meant by it. */
export function firstText(...values: unknown[]): string {
  const texts = values.map(value => (value && (typeof value === 'string' || typeof value === 'number') ? String(value).trim() : ''))
  return texts.find(Boolean) ?? ''
}

/** The digits of a text, also those that a Chinese keyboard has typed at full width. */
export const digitsOf = (text = '') => text.normalize('NFKC').replace(/\D/g, '')

/** A number or name as somebody sees it: one that is copied from a phone's contacts has marks around it that nobody sees. */
export const seenText = (text: string) => text.replace(/\p{Bidi_Control}/gu, '').trim()

/** The first characters of a text. An emoji takes two of them, and half of one can't even be encoded for a link. */
export const beginOf = (text: string, length: number) => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')
