import { createPinia } from 'pinia'
import { createPersistedState } from 'pinia-plugin-persistedstate'

import { log, phone } from '@/phone'

/** The stores; what one declares as persisted lies in the phone's storage under the store's id. */
export function createStores() {
  const stores = createPinia()
  stores.use(
    createPersistedState({
      storage: {
        getItem(key) {
          const value = phone.storage.get(key)
          return value === undefined ? null : JSON.stringify(value)
        },
        setItem(key, value) {
          try {
            phone.storage.set(key, JSON.parse(value))
          } catch (error) {
            log.warn(`the store "${key}" could not be kept`, error)
          }
        },
      },
    }),
  )
  return stores
}
