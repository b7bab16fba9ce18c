import { ref } from 'vue'

import { useAuthStore } from '@/stores/auth'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'
import { fieldsOf } from '@/utils/record'

const EMPTY = { real_name: '', birth: '', valid_period: '', verified_at: '' }
export type VerificationSnapshot = typeof EMPTY

/** Who the user is by their card, also on the next visit. The number of the card is never kept. */
export function useIdentitySnapshot() {
  const auth = useAuthStore()
  const storageKey = () => `verification:ui-snapshot:${auth.userInfo?.id ?? 'guest'}`
  const identitySnapshot = ref({ ...EMPTY })

  function restoreIdentitySnapshot() {
    const stored = fieldsOf(readStorage(storageKey()))
    const texts = Object.keys(EMPTY).flatMap(name => (typeof stored[name] === 'string' ? [[name, stored[name]]] : []))
    identitySnapshot.value = { ...identitySnapshot.value, ...Object.fromEntries(texts) }
  }

  function persistIdentitySnapshot(patch: Partial<VerificationSnapshot>) {
    identitySnapshot.value = { ...identitySnapshot.value, ...patch }
    writeStorage(storageKey(), identitySnapshot.value)
  }

  function clearIdentitySnapshot() {
    identitySnapshot.value = { ...EMPTY }
    removeStorage(storageKey())
  }

  return { identitySnapshot, restoreIdentitySnapshot, persistIdentitySnapshot, clearIdentitySnapshot }
}
