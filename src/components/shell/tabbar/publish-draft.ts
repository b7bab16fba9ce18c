import type { PublishDraft } from '@/stores/pet-album'
import { fieldsOf, isRecord, type Fields } from '@/utils/record'

const text = (value: unknown) => (typeof value === 'string' ? value : '')
const list = (value: unknown) => (Array.isArray(value) ? value : [])

/** What a request to publish brings along for the publish page; nothing when it is about a post that exists. */
export function buildPublishDraft(payload: unknown): PublishDraft | undefined {
  const asked = fieldsOf(payload)
  if (asked.mode === 'edit' || asked.post) return undefined
  const draft = fieldsOf(asked.draft)
  const given = (name: string) => draft[name] || asked[name]

  const members: Fields = {
    source: text(given('source')),
    content: text(given('content')),
    images: [...list(given('images'))],
    albumImages: list(given('albumImages')).map(image => ({ ...fieldsOf(image) })),
    pet: isRecord(given('pet')) ? { ...fieldsOf(given('pet')) } : undefined,
    visibility: 'visibility' in draft ? draft.visibility : asked.visibility,
  }
  const filled = Object.entries(members).filter(([, value]) => (Array.isArray(value) ? value.length : value))
  return filled.length ? (Object.fromEntries(filled) as PublishDraft) : undefined
}
