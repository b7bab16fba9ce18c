/** A value as one trimmed line of at most `max` characters; 0 sets no limit. */
export function clipText(value: unknown, max = 0): string {
  const line = String(value ?? '')
    .trim()
    .replace(/[\r\n\t]+/g, ' ')
  return max > 0 ? line.slice(0, max) : line
}

/** The first of these that says something, trimmed. A record or a list is no text, whatever the other side meant by it. */
export function firstText(...values: unknown[]): string {
  const texts = values.map(value => (value && (typeof value === 'string' || typeof value === 'number') ? String(value).trim() : ''))
  return texts.find(Boolean) ?? ''
}
