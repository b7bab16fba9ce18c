import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { latestRun } from '@/utils/latest'

import { fetchPets } from './pets'

let petSelectionSyncing = false
/** The access token with which the pets were last read; it changes with every refresh. */
let petSelectionLastToken = ''
const syncs = latestRun()

/**
 * Reads the user's pets and keeps the selected one if it is still among them, else takes the first. Forced after a
 * sign-in and after a change of a pet: then only its own answer counts, not one that was asked for before.
 */
export async function ensurePetSelection(force = false) {
  const store = useAuthStore()
  const { token } = store
  if (!token) return
  const upToDate = Boolean(store.selectedPet?.id) && petSelectionLastToken === token
  if (!force && (petSelectionSyncing || upToDate)) return

  petSelectionSyncing = true
  const isLatest = syncs.begin()
  try {
    const pets = await fetchPets()
    if (!isLatest()) return
    store.setPetList(pets)
    store.setSelectedPet(pets.find(pet => String(pet.id) === String(store.selectedPet?.id)) ?? pets[0] ?? null)
    petSelectionLastToken = token
  } catch (error) {
    log.warn('ensurePetSelection failed', error)
  } finally {
    if (isLatest()) petSelectionSyncing = false
  }
}

/** After a sign-out; an answer that is still on its way belongs to nobody. */
export function resetPetSelectionSyncState() {
  petSelectionLastToken = ''
  petSelectionSyncing = false
  syncs.cancel()
}
