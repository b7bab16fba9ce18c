import { computed, ref } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { fetchPets } from '@/utils/pet/pets'

export const ALL_PETS = 'all'
const NO_PICTURE = '/static/images/default-pet.png'

export interface PetFilterChip {
  id: string
  name: string
  avatar: string
}

/** Whose posts are shown: one pet's, or all. */
export function usePetFilter() {
  const auth = useAuthStore()
  const currentPetId = ref(ALL_PETS)
  let chosen = false

  const petChips = computed(() =>
    auth.petList.map((pet): PetFilterChip => ({ id: String(pet.id), name: pet.name || '未命名宠物', avatar: pet.avatar || NO_PICTURE })),
  )
  const petFilters = computed((): PetFilterChip[] => {
    const onlyPet = petChips.value.length === 1 ? petChips.value[0]!.avatar : ''
    const all = { id: ALL_PETS, name: petChips.value.length ? '全部宠物' : '我的宠物', avatar: auth.selectedPet?.avatar || onlyPet }
    return [all, ...petChips.value]
  })

  /** What the page is headed with; for all pets that is the app's selected one. */
  const activePet = computed(() => {
    const chip = petFilters.value.find(({ id }) => id === currentPetId.value) ?? petFilters.value[0]!
    const name = chip.id === ALL_PETS ? auth.selectedPet?.name || chip.name : chip.name
    return { name, avatar: chip.avatar || NO_PICTURE }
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
