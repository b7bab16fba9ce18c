export type Fields = Record<string, unknown>

export const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value)

/** The fields of whatever was thrown or answered; anything but a record has none. */
export const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {})
