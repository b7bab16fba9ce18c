import { fieldsOf, fromJson, isRecord } from '@/utils/record'

const text = (value: unknown) => (typeof value === 'string' ? value.trim() : '')

/** The addresses in whatever holds pictures: a list, a list as JSON text, or a record with `items`. */
export function normalizeImagesList(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(addressOf).filter(Boolean)
  if (isRecord(value)) return Array.isArray(value.items) ? normalizeImagesList(value.items) : []
  const parsed = fromJson(value)
  return Array.isArray(parsed) ? normalizeImagesList(parsed) : []
}

function addressOf(image: unknown): string {
  const { url, image_url } = fieldsOf(image)
  return text(image) || text(url) || text(image_url)
}
