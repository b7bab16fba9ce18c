/** "138****0001"; a text without so many digits in a row stays as it is. */
export const maskPhone = (phone: unknown, digits = 11): string =>
  String(phone ?? '').replace(new RegExp(`(\\d{3})\\d{4}(?=\\d{${digits - 7}})`), '$1****')
