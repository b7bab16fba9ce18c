import type { PhoneStorage } from '../types'

/** `prefix` keeps the phones that one browser can pose as apart. */
export function browserStorage(prefix = ''): PhoneStorage {
  return {
    get(key) {
      const text = localStorage.getItem(prefix + key)
      return text === null ? undefined : JSON.parse(text)
    },
    set(key, value) {
      localStorage.setItem(prefix + key, JSON.stringify(value ?? null))
    },
    remove(key) {
      localStorage.removeItem(prefix + key)
    },
  }
}
