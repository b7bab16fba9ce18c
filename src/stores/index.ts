import { createPinia, type StoreGeneric } from 'pinia'
import { createPersistedState } from 'pinia-plugin-persistedstate'

import { bus } from '@/phone'
import { readStorage, writeStorage } from '@/utils/device/storage'

/** The stores; what one declares as persisted lies in the phone's storage under the store's id. */
export function createStores() {
  const stores = createPinia()
  stores.use(
    createPersistedState({
      storage: {
        getItem: key => JSON.stringify(readStorage(key) ?? null),
        setItem: (key, value) => writeStorage(key, JSON.parse(value)),
      },
    }),
  )
  // What a store holds belongs to whoever was signed in, with two exceptions: the platform's own accounts in the chat are
  // the same for all, and the album's queue, which the reset leaves alone, waits for its user.
  stores.use(({ store, options }) => {
    if (!('state' in options)) store.$reset = resetTo(store)
    if (store.$id !== 'im') bus.on('auth:logged-out', () => store.$reset())
  })
  return stores
}

/** A store that is written as a function has no way back to its beginning of its own. */
function resetTo({ $state, $patch }: StoreGeneric) {
  const beginning = JSON.stringify($state)
  return () => $patch((state: object) => void Object.assign(state, JSON.parse(beginning)))
}
