export type Fields = Record<string, unknown>

export const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value)

/** The fields of whatever was thrown or answered; anything but a record has none. */
export const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {})

/** The first of these fields that holds something: the backend has called some by several names. */
export const firstField = (record: Fields, ...names: string[]) => names.map(name => record[name]).find(value => (value ?? '') !== '')

/** The records of a list; a `null` or any other value among them is skipped. */
export const recordsOf = <Item = Fields>(value: unknown): Item[] => (Array.isArray(value) ? (value.filter(isRecord) as Item[]) : [])

/** What may also come as its JSON text; nothing for a text that is none. */
export function fromJson(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return undefined
  }
}

/** An answer as the app reads it: what the backend sends as `null` is missing, in records and in lists. */
export function withoutNulls(value: unknown): unknown {
  if (Array.isArray(value)) return value.filter(item => item !== null).map(withoutNulls)
  if (!isRecord(value)) return value ?? undefined
  const fields = Object.entries(value).filter(([, field]) => field !== null)
  return Object.fromEntries(fields.map(([name, field]) => [name, withoutNulls(field)]))
}
