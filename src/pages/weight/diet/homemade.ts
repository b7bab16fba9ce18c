import { numberOf, roundTo } from '@/utils/numbers'
import { trimmed } from '@/utils/text'

import type { DietRecord } from './diets'

/** Two decimals at most; nothing for what is no number. */
export const formatAmountValue = (amount: unknown) => String(roundTo(numberOf(amount) ?? Number.NaN, 2)).replace('NaN', '')

/** The ingredients that have a name, each with its amount in words. What is no list holds none. */
export function formatHomemadeItems(items: DietRecord['items']) {
  return (Array.isArray(items) ? items : [])
    .map(item => {
      const { name, amount, unit, note } = typeof item === 'string' ? { name: item } : { ...item }
      return {
        name: trimmed(name),
        amount: formatAmountValue(amount) + trimmed(unit),
        note: trimmed(note),
      }
    })
    .filter(({ name }) => name)
}
