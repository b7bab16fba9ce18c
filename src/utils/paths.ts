/**
 * A backend path with every inserted value as one encoded segment: apiPath`/pets/${id}/weights`.
 * No backend path is put together any other way, so that no value can lead to another endpoint.
 */
export function apiPath(texts: TemplateStringsArray, ...values: (string | number)[]): string {
  return texts.reduce((path, text, index) => path + segment(values[index - 1]) + text)
}

function segment(value: string | number | undefined): string {
  const text = String(value ?? '')
  if (text === '' || text === '.' || text === '..') throw new Error(`"${text}" is no part of a path`)
  return encodeURIComponent(text)
}

export type QueryValue = string | number | boolean | null | undefined

/** The address of a page with its query; null and undefined are left out, the order is kept. */
export function withQuery(path: string, pairs: Record<string, QueryValue>): string {
  const query = Object.entries(pairs)
    .filter(([, value]) => value !== null && value !== undefined)
    .map(([key, value]) => `${key}=${encodeURIComponent(String(value))}`)
    .join('&')
  if (!query) return path
  return `${path}${path.includes('?') ? '&' : '?'}${query}`
}

/** A query value as it was meant; one that can't be decoded stays as it is. */
export function safeDecode(value: string | undefined): string {
  try {
    return decodeURIComponent(value ?? '')
  } catch {
    return value ?? ''
  }
}

/** The id that a query names, or 0 for anything that is no positive whole number. */
export function queryId(value: string | undefined): number {
  const id = Number(safeDecode(value))
  return Number.isSafeInteger(id) && id > 0 ? id : 0
}
