import { computed, shallowRef, watch } from 'vue'

import { useAuthStore } from '@/stores/auth'
import type { PetProfile } from '@/utils/pet/profile'
import { isRecord } from '@/utils/record'

/** The pet that a post is about: the app's selected one, as it was when the form began or was last picked there. */
export function useLinkedPet() {
  const auth = useAuthStore()
  const linkedPet = shallowRef<PetProfile | null>(null)
  /** Undefined while the app has none: after a sign-in it chooses a moment later, and a first pet can be added from the form. */
  const firstPet = shallowRef<PetProfile | null>()

  function begin(pet?: PetProfile | null) {
    firstPet.value = pet
    linkedPet.value = pet ?? null
  }
  watch(
    () => auth.selectedPet,
    pet => firstPet.value === undefined && !linkedPet.value && pet && begin(pet),
  )

  return {
    linkedPet,
    petLabel: computed(() => {
      if (!linkedPet.value) return ''
      const { name, breed, type } = linkedPet.value
      return [name || '未命名宠物', breed || type].filter(Boolean).join(' · ')
    }),
    /** Of another pet than the form began with. */
    pickedPetId: computed(() => (linkedPet.value?.id === firstPet.value?.id ? undefined : linkedPet.value?.id)),

    /**
     * For a draft or a post, which bring only a few fields of their pet: the app goes on with the whole record. A pet that
     * the user no longer has stays with its post alone.
     */
    beginWith(pet: unknown) {
      const given = isRecord(pet) ? (pet as unknown as PetProfile) : null
      const own = given && auth.petList.find(({ id }) => String(id) === String(given.id))
      if (own) auth.setSelectedPet(own)
      else if (!given) auth.clearSelectedPet()
      begin(own ?? given)
    },

    beginWithSelectedPet: () => begin(auth.selectedPet ?? undefined),
    takeSelectedPet: () => (linkedPet.value = auth.selectedPet),
  }
}
