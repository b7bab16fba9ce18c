/** Halves go up: 0.125 with two decimals is 0.13. */
export const roundTo = (value: number, decimals: number) => Math.round(value * 10 ** decimals) / 10 ** decimals
