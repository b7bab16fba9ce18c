/** Halves go up: 0.125 with two decimals is 0.13. */
export const roundTo = (value: number, decimals: number) => Math.round(value * 10 ** decimals) / 10 ** decimals

/** A fixed number of decimals, with halves away from zero. `toFixed` alone makes 1.00 of 1.005. */
export function toDecimals(value: number, decimals: number): string {
  const shifted = Math.round(Number((Math.abs(value) * 10 ** decimals).toPrecision(12)))
  const size = (shifted / 10 ** decimals).toFixed(decimals)
  return value < 0 && shifted ? `-${size}` : size
}
