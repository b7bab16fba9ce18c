import { fieldsOf } from './record'

/** What to tell the user of a failure: the backend's words where it sent some, else the page's own. */
export function errorText(error: unknown, fallback: string): string {
  const { data, message } = fieldsOf(error)
  return text(fieldsOf(data).message) || text(message) || fallback
}

const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '')
