/** "138****0001"; a text without eleven digits in a row stays as it is. */
export const maskPhone = (phone: unknown): string => String(phone ?? '').replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
