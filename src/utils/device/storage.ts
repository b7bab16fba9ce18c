import { log, phone } from '@/phone'

/** The phone's storage for what the app can do without: a failure is logged and stops nothing. */

export function readStorage(key: string): unknown {
  try {
    return phone.storage.get(key)
  } catch (error) {
    log.warn(`"${key}" could not be read`, error)
    return undefined
  }
}

export function writeStorage(key: string, value: unknown) {
  try {
    phone.storage.set(key, value)
  } catch (error) {
    log.warn(`"${key}" could not be kept`, error)
  }
}

export function removeStorage(key: string) {
  try {
    phone.storage.remove(key)
  } catch (error) {
    log.warn(`"${key}" could not be removed`, error)
  }
}
