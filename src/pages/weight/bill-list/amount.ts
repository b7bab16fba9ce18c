const MOST = 100_000

/** An amount as far as it may be typed: digits, one point (or "。"), two decimals. What would be too much is refused. */
export function sanitizeAmount(typed: string, before = ''): string {
  const plain = typed.normalize('NFKC').replaceAll('。', '.')
  const [whole = '', ...rest] = plain.replace(/[^\d.]/g, '').split('.')
  const units = whole.replace(/^0+(?=\d)/, '').slice(0, 6)
  const amount = rest.length ? `${units || '0'}.${rest.join('').slice(0, 2)}` : units
  return Number(amount) > MOST ? before : amount
}

/** 12 stays 12, 12.5 is 12.50. */
export function formatAmount(amount: string): string {
  if (!amount) return '0.00'
  const [units, decimals] = amount.split('.')
  return decimals === undefined ? amount : `${units || 0}.${decimals.padEnd(2, '0')}`
}

export const isPayable = (amount: string) => Number(amount) > 0 && Number(amount) <= MOST
