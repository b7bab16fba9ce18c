/** The number that a value stands for, also as a text; nothing for what is missing or no number. */
export function numberOf(value: unknown): number | undefined {
  if (value === undefined || value === null || value === '' || typeof value === 'boolean') return undefined
  const number = Number(value)
  return Number.isFinite(number) ? number : undefined
}

/** For counts and sums: what is missing or no number counts as 0. */
export const toNumber = (value: unknown): number => numberOf(value) ?? 0

/** A fixed number of decimals, with halves away from zero. `toFixed` alone makes 1.00 of 1.005. */
export function toDecimals(value: number, decimals: number): string {
  const shifted = Math.round(Number((Math.abs(value) * 10 ** decimals).toPrecision(12)))
  const size = (shifted / 10 ** decimals).toFixed(decimals)
  return value < 0 && shifted ? `-${size}` : size
}

export const roundTo = (value: number, decimals: number) => Number(toDecimals(value, decimals))
