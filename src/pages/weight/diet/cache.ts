import { useAuthStore } from '@/stores/auth'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { numberOf, roundTo } from '@/utils/numbers'
import { fieldsOf, fromJson, isRecord } from '@/utils/record'
import { trimmed } from '@/utils/text'

import { isAmount } from '../ingredients'
import type { DietHomemadeItem } from './diets'

const KEY = 'weight_diet_cache_v1'
export const MOST_INGREDIENTS = 10
export const LARGEST_AMOUNT = 999_999

export type BrandValue = string | number

/** What the last records held, for the next one: the brand of each category, and the home-made food. */
interface DietFormCache {
  brandSelections: Record<string, BrandValue>
  homemadeItems: DietHomemadeItem[] | null
}

/** An ingredient as it is kept; nothing for one without a name. */
export function normalizeHomemadeItem(item: unknown): DietHomemadeItem | undefined {
  const row = typeof item === 'string' ? { name: item } : fieldsOf(item)
  const name = trimmed(row.name)
  if (!name) return undefined
  const typed = trimmed(row.amount)
  const amount = isAmount(typed, LARGEST_AMOUNT) ? numberOf(typed) : undefined
  return { name, amount: amount === undefined ? null : roundTo(amount, 2), unit: trimmed(row.unit), note: trimmed(row.note) }
}

export const cleanItems = (items: unknown): DietHomemadeItem[] =>
  Array.isArray(items) ? items.flatMap(item => normalizeHomemadeItem(item) ?? []).slice(0, MOST_INGREDIENTS) : []

/** What another user of this phone wrote is nobody else's business. */
export function readDietCache(): DietFormCache {
  const { brandSelections, homemadeItems, userId: owner = useAuthStore().userId } = fieldsOf(fromJson(readStorage(KEY)))
  if (owner !== useAuthStore().userId) return { brandSelections: {}, homemadeItems: null }
  return {
    brandSelections: isRecord(brandSelections) ? (brandSelections as DietFormCache['brandSelections']) : {},
    homemadeItems: Array.isArray(homemadeItems) ? cleanItems(homemadeItems) : null,
  }
}

/** Written only when something is new. */
export function writeDietCache(changes: Partial<DietFormCache>) {
  const before = readDietCache()
  const cache = { ...before, ...changes }
  if (JSON.stringify(cache) !== JSON.stringify(before)) writeStorage(KEY, JSON.stringify({ ...cache, userId: useAuthStore().userId }))
}
