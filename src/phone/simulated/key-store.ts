import { failure } from '../failure'
import type { PhoneStorage, SecureStorage } from '../types'

const MISSING = '__ZMK_SECURE_STORAGE_MISSING__'
const ENTRY = 'key-store:'
const SESSION = 'key-store-session'

/** Holds the one key; the page can use it but never read it. */
export interface KeyShelf {
  key(): Promise<CryptoKey>
}

const newKey = () => crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])

export function memoryShelf(): KeyShelf {
  let made: Promise<CryptoKey> | undefined
  return { key: () => (made ??= newKey()) }
}

/** Keeps the key over restarts, one for each simulated phone. */
export function databaseShelf(name: string): KeyShelf {
  const open = () =>
    answer(() => {
      const opening = indexedDB.open(`key-store-${name}`, 1)
      opening.onupgradeneeded = () => opening.result.createObjectStore('keys')
      return opening
    })
  let made: Promise<CryptoKey> | undefined

  async function read() {
    const database = await open()
    const kept = await answer<CryptoKey | undefined>(() => database.transaction('keys').objectStore('keys').get('key'))
    if (kept) return kept
    const key = await newKey()
    await answer(() => database.transaction('keys', 'readwrite').objectStore('keys').put(key, 'key'))
    return key
  }
  return { key: () => (made ??= read()) }
}

const answer = <Result>(ask: () => IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    const request = ask()
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error ?? new Error('the key database failed'))
  })

/** Plain storage only ever sees ciphertext. */
export function keyStore(storage: PhoneStorage, shelf: KeyShelf): SecureStorage {
  async function write(slot: string, value: string) {
    const iv = crypto.getRandomValues(new Uint8Array(12))
    const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await shelf.key(), new TextEncoder().encode(value))
    storage.set(slot, [...iv, ...new Uint8Array(sealed)])
  }

  async function read(slot: string) {
    const stored = storage.get(slot)
    if (!Array.isArray(stored)) return MISSING
    const bytes = Uint8Array.from(stored as number[])
    const iv = bytes.slice(0, 12)
    try {
      return new TextDecoder().decode(await crypto.subtle.decrypt({ name: 'AES-GCM', iv }, await shelf.key(), bytes.slice(12)))
    } catch {
      throw { ...failure('decrypt failed'), name: 'DECRYPT_FAILED', errCode: 9011007, errSubject: 'zmk-secure-storage' }
    }
  }

  return {
    setItem: (key, value) => write(ENTRY + key, value),
    getItem: key => read(ENTRY + key),
    removeItem: async key => storage.remove(ENTRY + key),
    setRefreshToken: token => write(SESSION, token),
    getRefreshToken: () => read(SESSION),
    removeRefreshToken: async () => storage.remove(SESSION),
  }
}
