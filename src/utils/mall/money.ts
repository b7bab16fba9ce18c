/** Sums are made in fen, so that they come out whole. A price that can't be read counts as 0. */
export function toFen(price: unknown): number {
  const fen = Math.round(Number(price) * 100)
  return Number.isFinite(fen) ? fen : 0
}

/** "1234.50" */
export const yuan = (fen: number) => (fen / 100).toFixed(2)

export const isBelow = (price: unknown, original: unknown) => toFen(original) > toFen(price)
