import { computed, ref } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { fetchPets } from '@/utils/pet/pets'
import { DEFAULT_PET, petTab } from '@/utils/pet/profile'

export const ALL_PETS = 'all'

interface PetFilter {
  key: string
  label: string
  picture: string
  /** In place of a missing picture. */
  letter?: string
}

/** Whose posts are shown: one pet's, or all. */
export function usePetFilter() {
  const auth = useAuthStore()
  const currentPetId = ref(ALL_PETS)
  let chosen = false

  const petChips = computed((): PetFilter[] => auth.petList.map(petTab))
  const petFilters = computed((): PetFilter[] => {
    const onlyPet = petChips.value.length === 1 ? petChips.value[0]!.picture : ''
    const all: PetFilter = {
      key: ALL_PETS,
      label: petChips.value.length ? '全部宠物' : '我的宠物',
      picture: auth.selectedPet?.avatar || onlyPet,
      letter: '🐾',
    }
    return [all, ...petChips.value]
  })

  /** What the page is headed with; for all pets that is the app's selected one. */
  const activePet = computed(() => {
    const chip = petFilters.value.find(({ key }) => key === currentPetId.value) ?? petFilters.value[0]!
    const name = chip.key === ALL_PETS ? auth.selectedPet?.name || chip.label : chip.label
    return { name, avatar: chip.picture || DEFAULT_PET }
  })

  /** The first time it chooses the app's selected pet too. */
  async function ensurePets() {
    if (!auth.petList.length) {
      const pets = await fetchPets().catch((error: unknown) => log.error('加载宠物列表失败:', error))
      if (pets) auth.setPetList(pets)
    }
    if (!chosen) currentPetId.value = String(auth.selectedPetId ?? auth.petList[0]?.id ?? ALL_PETS)
    chosen = true
  }

  return { currentPetId, petFilters, activePet, ensurePets }
}
