import { phone } from '@/phone'

export const SECURE_STORAGE_ERROR_CODES = {
  INVALID_KEY: 9011001,
  INVALID_VALUE: 9011002,
  VALUE_TOO_LARGE: 9011003,
  STORE_FAILED: 9011004,
  READ_FAILED: 9011005,
  REMOVE_FAILED: 9011006,
  DECRYPT_FAILED: 9011007,
  KEYSTORE_UNAVAILABLE: 9011008,
  UNSUPPORTED_PLATFORM: 9011009,
} as const

type SecureStorageErrorName = keyof typeof SECURE_STORAGE_ERROR_CODES

export const SECURE_STORAGE_ERROR_MESSAGES: Record<SecureStorageErrorName, string> = {
  INVALID_KEY: 'invalid key',
  INVALID_VALUE: 'invalid value',
  VALUE_TOO_LARGE: 'value too large',
  STORE_FAILED: 'store failed',
  READ_FAILED: 'read failed',
  REMOVE_FAILED: 'remove failed',
  DECRYPT_FAILED: 'decrypt failed',
  KEYSTORE_UNAVAILABLE: 'keystore unavailable',
  UNSUPPORTED_PLATFORM: 'unsupported platform',
}

const MISSING = '__ZMK_SECURE_STORAGE_MISSING__'
const LONGEST_VALUE = 8192

export class SecureStorageError extends Error {
  readonly errSubject = 'zmk-secure-storage'

  constructor(
    override readonly name: string,
    readonly errCode: number,
    readonly errMsg: string,
  ) {
    super(errMsg)
  }
}

export function createSecureStorageError(name: string, message = ''): SecureStorageError {
  const known = Object.hasOwn(SECURE_STORAGE_ERROR_CODES, name) ? (name as SecureStorageErrorName) : undefined
  return new SecureStorageError(
    name,
    SECURE_STORAGE_ERROR_CODES[known ?? 'STORE_FAILED'],
    message || (known ? SECURE_STORAGE_ERROR_MESSAGES[known] : 'secure storage error'),
  )
}

export function assertSecureKey(key: unknown): asserts key is string {
  if (typeof key !== 'string' || !/^[\w.:-]{1,64}$/.test(key)) throw createSecureStorageError('INVALID_KEY')
}

export function assertSecureValue(value: unknown): asserts value is string {
  if (typeof value !== 'string') throw createSecureStorageError('INVALID_VALUE')
  if (value.length > LONGEST_VALUE) throw createSecureStorageError('VALUE_TOO_LARGE')
}

/** The store answers a missing entry with a text of its own. */
export const normalizeSecureValue = (answer: string): string | null => (answer === MISSING ? null : answer)

function plugin() {
  if (!phone.secureStorage) throw createSecureStorageError('UNSUPPORTED_PLATFORM')
  return phone.secureStorage
}

export const setItem = async (key: string, value: string) => plugin().setItem(key, value)
export const getItem = async (key: string) => plugin().getItem(key)
export const removeItem = async (key: string) => plugin().removeItem(key)
export const setRefreshToken = async (token: string) => plugin().setRefreshToken(token)
export const getRefreshToken = async () => plugin().getRefreshToken()
export const removeRefreshToken = async () => plugin().removeRefreshToken()
