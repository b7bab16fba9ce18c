export const MAINLAND_MOBILE_PATTERN = /^1[3-9]\d{9}$/

/** The digits of a mainland number, however it was typed or filled in. */
export function normalizePhoneInput(text: string): string {
  const digits = text.replace(/[０-９]/g, digit => String.fromCharCode(digit.charCodeAt(0) - 0xfee0)).replace(/[^0-9]/g, '')
  const national = digits.startsWith('0086') ? digits.slice(4) : digits.startsWith('86') && digits.length > 11 ? digits.slice(2) : digits
  return national.slice(0, 11)
}
