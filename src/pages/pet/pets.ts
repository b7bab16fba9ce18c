import { bus } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { apiPath } from '@/utils/paths'
import { readPet } from '@/utils/pet/pets'
import type { PetProfile } from '@/utils/pet/profile'

export async function fetchPet(id: PetProfile['id']): Promise<PetProfile | undefined> {
  const answer = await apiClient.get<{ pet?: PetProfile }>(apiPath`/pets/${id}`)
  return answer?.pet && readPet(answer.pet)
}

export const deleteQuestion = (pet: PetProfile | undefined) => ({
  title: '删除宠物',
  content: `确定要删除${pet?.name ? `宠物"${pet.name}"` : '该宠物'}吗？`,
  confirmText: '删除',
})

export const deletePet = (id: PetProfile['id'], showLoading = false) => apiClient.del(apiPath`/pets/${id}`, {}, showLoading)

/** No screen goes on with a pet that is gone. */
export function forgetPet(id: PetProfile['id']) {
  useAuthStore().removePetFromList(id)
  bus.emit('petUpdated')
}
