/** A value as one trimmed line of at most `max` characters; 0 sets no limit. */
export function clipText(value: unknown, max = 0): string {
  const line = String(value ?? '')
    .trim()
    .replace(/[\r\n\t]+/g, ' ')
  return max > 0 ? line.slice(0, max) : line
}
