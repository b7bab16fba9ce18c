import { numberOf } from '@/utils/numbers'
import { trimmed } from '@/utils/text'

/** One line of a recipe as it is typed. */
export interface IngredientRow {
  name: string
  amount: string
  unit: string
  note: string
}

export const emptyIngredient = (): IngredientRow => ({ name: '', amount: '', unit: '', note: '' })

export const toIngredientRow = ({ name, amount, unit, note }: Partial<Record<keyof IngredientRow, unknown>>): IngredientRow => ({
  name: trimmed(name),
  amount: trimmed(amount),
  unit: trimmed(unit),
  note: trimmed(note),
})

/** An empty amount is none; what is no number is wrong. */
export const isAmount = (typed: string, most = Infinity) => {
  if (!typed.trim()) return true
  const amount = numberOf(typed.trim())
  return amount !== undefined && amount >= 0 && amount <= most
}

/** "120g"; the unit alone where there is no amount. */
export const amountText = (amount: unknown, unit: string | undefined) => `${numberOf(amount) ?? ''}${unit ?? ''}`
