import { bus } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { apiPath } from '@/utils/paths'
import type { PetProfile } from '@/utils/pet/profile'

export const fetchPet = async (id: PetProfile['id']) => (await apiClient.get<{ pet?: PetProfile }>(apiPath`/pets/${id}`)).pet

/** Deletes the pet everywhere: no screen goes on with one that is gone. */
export async function deletePet(id: PetProfile['id'], showLoading = false) {
  await apiClient.del(apiPath`/pets/${id}`, {}, showLoading)
  useAuthStore().removePetFromList(id)
  bus.emit('petUpdated')
}
