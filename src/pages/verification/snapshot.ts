import { ref } from 'vue'

import { useAuthStore } from '@/stores/auth'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'
import { fieldsOf } from '@/utils/record'

const EMPTY = { real_name: '', id_number: '', birth: '', valid_period: '', verified_at: '' }
export type VerificationSnapshot = typeof EMPTY

const STORED = ['real_name', 'birth', 'valid_period', 'verified_at'] as const

/** Who the user is by their card, also on the next visit. The number of the card is known to this visit alone. */
export function useIdentitySnapshot() {
  const auth = useAuthStore()
  const storageKey = () => `verification:ui-snapshot:${auth.userInfo?.id ?? 'guest'}`
  const identitySnapshot = ref({ ...EMPTY })

  function restoreIdentitySnapshot() {
    identitySnapshot.value = { ...identitySnapshot.value, ...textsOf(readStorage(storageKey())) }
  }

  function persistIdentitySnapshot(patch: Partial<VerificationSnapshot>) {
    identitySnapshot.value = { ...identitySnapshot.value, ...patch }
    writeStorage(storageKey(), textsOf(identitySnapshot.value))
  }

  function clearIdentitySnapshot() {
    identitySnapshot.value = { ...EMPTY }
    removeStorage(storageKey())
  }

  return { identitySnapshot, restoreIdentitySnapshot, persistIdentitySnapshot, clearIdentitySnapshot }
}

function textsOf(given: unknown): Partial<VerificationSnapshot> {
  const stored = fieldsOf(given)
  return Object.fromEntries(STORED.flatMap(name => (typeof stored[name] === 'string' ? [[name, stored[name]]] : [])))
}
