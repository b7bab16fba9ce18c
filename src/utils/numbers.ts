/** The number that a value stands for, also as a text; nothing for what is missing or no number. */
export function numberOf(value: unknown): number | undefined {
  if (value === undefined || value === null || value === '' || typeof value === 'boolean') return undefined
  const number = Number(value)
  return Number.isFinite(number) ? number : undefined
}

/** For counts and sums: what is missing or no number counts as 0. */
export const toNumber = (value: unknown): number => numberOf(value) ?? 0
