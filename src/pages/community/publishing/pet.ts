import { computed, shallowRef } from 'vue'

import { useAuthStore } from '@/stores/auth'
import type { PetProfile } from '@/utils/pet/profile'
import { isRecord } from '@/utils/record'

/** The pet that a post is about: the app's selected one, as it was when the form began or was last picked there. */
export function useLinkedPet() {
  const auth = useAuthStore()
  const linkedPet = shallowRef<PetProfile | null>(null)

  return {
    linkedPet,
    petLabel: computed(() => {
      if (!linkedPet.value) return ''
      const { name, breed, type } = linkedPet.value
      return [name || '未命名宠物', breed || type].filter(Boolean).join(' · ')
    }),

    /** A draft or a post brings only a few fields of its pet; the app goes on with the whole record. */
    selectPet(pet: unknown) {
      const known = isRecord(pet) ? (auth.petList.find(({ id }) => String(id) === String(pet.id)) ?? (pet as unknown as PetProfile)) : null
      auth.setSelectedPet(known)
      linkedPet.value = known
    },

    keepSelectedPet: () => (linkedPet.value = auth.selectedPet),
  }
}
