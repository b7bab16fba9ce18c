import { digitsOf } from '@/utils/text'

export const MAINLAND_MOBILE_PATTERN = /^1[3-9]\d{9}$/

/** The digits of a mainland number, however it was typed or filled in. */
export function normalizePhoneInput(text: string): string {
  const digits = digitsOf(text)
  const national = digits.startsWith('0086') ? digits.slice(4) : digits.startsWith('86') && digits.length > 11 ? digits.slice(2) : digits
  return national.slice(0, 11)
}
