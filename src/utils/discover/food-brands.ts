import { bus } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { fieldsOf, firstField } from '@/utils/record'
import { trimmed } from '@/utils/text'

/** A brand of pet food as the backend sends it. */
export interface FoodBrand {
  id: number | string
  name?: string
  country?: string
  description?: string
  image_url?: string
  /** What the community says, 0 to 5. */
  rating?: number
  /** The service's own rating. */
  system_rating?: number
  rating_description?: string
  user_rating?: FoodBrandRating
}

/** The viewer's own rating, which is a comment too. */
export interface FoodBrandRating {
  comment_id?: number | string
  rating?: number
  content?: string
  create_time?: string
  is_anonymous?: boolean
}

export const FOOD_BRAND_RATING_LABELS = ['', '不推荐', '一般般', '还不错', '挺满意', '强烈推荐']
export const FOOD_BRAND_RATING_UPDATED = 'pet:food-brand:rating-updated'

export function clampRating(value: unknown): number | null {
  const rating = value === null || value === undefined || value === '' ? Number.NaN : Number(value)
  return Number.isFinite(rating) ? Math.min(5, Math.max(0, rating)) : null
}

export function formatRatingText(value: unknown): string {
  const rating = clampRating(value)
  return rating === null ? '暂无' : (Math.round(rating * 10) / 10).toFixed(1)
}

/** How many of the five stars are lit. */
export const litStars = (value: unknown) => Math.round(clampRating(value) ?? 0)

export function buildBrandLogoText(name = ''): string {
  const chinese = name.match(/[一-龥]/g)
  return chinese?.slice(0, 2).join('') || [...name.trim()].slice(0, 2).join('').toUpperCase() || '粮'
}

export interface FoodBrandCard {
  id: string
  name: string
  logo: string
  description: string
  image: string
  own: number | null
  reference: number | null
}

/** The older names of some fields are read too. */
export function normalizeFoodBrand(raw: unknown): FoodBrandCard {
  const brand = fieldsOf(raw)
  const text = (...names: string[]) => trimmed(firstField(brand, ...names))
  return {
    id: text('id'),
    name: text('name') || '未命名品牌',
    logo: buildBrandLogoText(text('name')),
    description: text('description'),
    image: text('image_url', 'imageUrl'),
    own: clampRating(fieldsOf(firstField(brand, 'user_rating', 'userRating')).rating) || null,
    reference: clampRating(firstField(brand, 'system_rating', 'systemRating', 'rating')),
  }
}

/** In the list of all brands, which speaks of food and knows ratings of 0. */
export function normalizeFoodBrandListItem(raw: unknown): FoodBrandCard {
  const { name, description, user_rating } = fieldsOf(raw)
  return {
    ...normalizeFoodBrand(raw),
    name: trimmed(name) || '未命名宠粮',
    logo: buildBrandLogoText(trimmed(name).split(/\s/)[0]),
    description: trimmed(description) || '暂无宠粮介绍',
    own: clampRating(fieldsOf(user_rating).rating),
  }
}

/** Ratings show only to those who have given one, or passed on it. */
export function shownRating({ id, own, reference }: FoodBrandCard, skipped: readonly string[]) {
  const rating = own ?? (skipped.includes(id) ? reference : null)
  return rating === null ? undefined : { rating, source: own === null ? '系统评分' : '我的评分' }
}

function skipKey(): string {
  const { id, _id } = fieldsOf(useAuthStore().userInfo)
  return `pet:activity:food-rating-skips:${id || _id || 'guest'}`
}

export function readRatingSkippedBrandIds(): string[] {
  const stored = readStorage(skipKey())
  return Array.isArray(stored) ? stored.map(String) : []
}

/** On this phone the brand's rating shows from now on. */
export function unlockFoodBrandRating(brandId: unknown) {
  const id = String(brandId ?? '')
  const known = readRatingSkippedBrandIds()
  if (id && !known.includes(id)) writeStorage(skipKey(), [...known, id])
}

export function emitFoodBrandRatingUpdated({ id, rating, system_rating, user_rating }: FoodBrand) {
  if (id)
    bus.emit(FOOD_BRAND_RATING_UPDATED, {
      id,
      rating: clampRating(rating),
      system_rating: clampRating(system_rating),
      user_rating: user_rating ?? null,
    })
}

/** The same cards with what a fresh rating changes. */
export function withFreshRating(cards: FoodBrandCard[], payload: unknown): FoodBrandCard[] {
  const fresh = fieldsOf(payload)
  return cards.map(card =>
    card.id === String(fresh.id ?? '')
      ? {
          ...card,
          own: clampRating(fieldsOf(fresh.user_rating).rating) || null,
          reference: clampRating(fresh.system_rating ?? fresh.rating) ?? card.reference,
        }
      : card,
  )
}

/** A name in the pieces in which it is drawn, with what was searched marked. */
export function splitKeywordSegments(name: string, keyword: string) {
  const wanted = keyword.trim()
  const at = wanted ? name.toLowerCase().indexOf(wanted.toLowerCase()) : -1
  if (at < 0) return [{ text: name, match: false }]
  const end = at + wanted.length
  return [
    { text: name.slice(0, at), match: false },
    { text: name.slice(at, end), match: true },
    { text: name.slice(end), match: false },
  ].filter(({ text }) => text)
}
