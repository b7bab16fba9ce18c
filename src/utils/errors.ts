/** What to tell the user of a failure: the backend's words where it sent some, else the page's own. */
export function errorText(error: unknown, fallback: string): string {
  const { data, message } = fields(error)
  return text(fields(data).message) || text(message) || fallback
}

const fields = (value: unknown) => (typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {})
const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
