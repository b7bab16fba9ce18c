import { computed, ref, shallowRef, watch } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { latestRun } from '@/utils/latest'
import { onAppEvent } from '@/utils/page/events'
import { fetchPets as askForPets } from '@/utils/pet/pets'
import type { PetProfile } from '@/utils/pet/profile'
import { fieldsOf } from '@/utils/record'

interface Options {
  /** The pet that the page was opened for. */
  petId?: number
  /** Whose choice counts when the page and the app have chosen different pets. */
  prefers: 'page' | 'app'
  /** The page goes on with its pet when the pets can't be loaded. */
  keepsPet?: boolean
  /** What is typed here is about the pet that was shown: when that one is gone, the user says which comes next. */
  isForm?: boolean
  /** Another pet is shown now, or none. Not told of what `fetchPets` settles on. */
  changed?(petId: number | undefined): unknown
}

/** The pet that a page shows. It is the app's selected pet too: a choice on either side reaches the other. */
export function usePagePet({ petId: given, prefers, keepsPet = false, isForm = false, changed }: Options) {
  const auth = useAuthStore()
  const pets = shallowRef<PetProfile[]>(auth.petList)
  // As `settle` will have it: no pet gives way to another while the user is typing.
  const petId = ref<number | undefined>((prefers === 'app' && auth.selectedPet?.id) || given || auth.selectedPet?.id)
  const pet = computed(() => pets.value.find(({ id }) => id === petId.value))
  const loading = ref(true)
  const failed = ref(false)
  /** Whether there are any pets isn't known: they are on their way, or couldn't be loaded. */
  const unknown = computed(() => !pets.value.length && (loading.value || failed.value))
  const runs = latestRun()
  /** Ends once the pets that were asked for last are there, or have failed. */
  let asked: Promise<void> | undefined
  /** The page's pet when its user's session ended. Back in a new one it wins over the pet that the sign-in selects. */
  let before: number | undefined
  onAppEvent('auth:logged-out', () => (before = petId.value ?? before))

  /** The pet that a form has shown last. */
  let shown: number | undefined
  if (isForm) watch(pet, one => (shown = one?.id ?? shown), { immediate: true, flush: 'sync' })
  /** It was removed, as on another phone. */
  const isGone = (found: PetProfile[]) => shown !== undefined && found.length > 0 && !found.some(({ id }) => id === shown)

  const fetchPets = () => (asked = loadPets())

  async function loadPets() {
    const isLatest = runs.begin()
    loading.value = true
    failed.value = false
    try {
      const found = auth.userInfo ? await askForPets() : []
      if (!isLatest()) return
      pets.value = found
      auth.setPetList(found)
      settle(found)
    } catch (error) {
      if (!isLatest()) return
      log.error('获取宠物列表失败', error)
      failed.value = true
      if (!pets.value.length) pets.value = auth.petList
      if (pets.value.length) settle(pets.value)
      else if (!keepsPet) petId.value = undefined
    }
    loading.value = false
  }

  function settle(found: PetProfile[]) {
    const app = auth.selectedPet?.id
    const wanted = before ?? (prefers === 'app' ? (app ?? petId.value) : (petId.value ?? app))
    if (found.length) before = undefined
    if (isGone(found)) return void (petId.value = undefined)
    const chosen = found.find(({ id }) => id === wanted) ?? found[0]
    petId.value = chosen?.id
    if (app !== chosen?.id) auth.setSelectedPet(chosen ?? null)
  }

  /** The user's pets, waited for, or asked for once more if that has failed; nothing when it fails, which the user knows by then. */
  async function knownPets(): Promise<PetProfile[] | undefined> {
    if (unknown.value) await (loading.value ? asked : fetchPets())
    return unknown.value ? undefined : pets.value
  }

  /** For a list of the pet's records: without pets there is nothing to list, but not to know them is a failure. */
  function listedPet(): number | undefined {
    if (petId.value === undefined && unknown.value) throw new Error('the pets are not known')
    return petId.value
  }

  /** The sheet has told the app already. */
  function pickPet(picked: PetProfile) {
    const listed = pets.value.some(({ id }) => id === picked.id)
    pets.value = listed ? pets.value.map(one => (one.id === picked.id ? { ...one, ...picked } : one)) : [picked, ...pets.value]
    petId.value = picked.id
    changed?.(picked.id)
  }

  /** An event that names a pet is about its records only. */
  const concerns = (payload: unknown) => [undefined, petId.value].includes(fieldsOf(payload).petId as number | undefined)

  watch(
    () => auth.selectedPet?.id,
    async id => {
      if (id === petId.value) return
      const own = id === undefined ? undefined : auth.petList.find(one => one.id === before)
      if (id !== undefined) before = undefined
      if (own && own.id !== id) return auth.setSelectedPet(own)
      petId.value = isGone(auth.petList) ? undefined : id
      // At once: the records of the pet before mustn't stand under this one while the pets are asked for.
      changed?.(petId.value)
      if (id === undefined || pet.value) return
      await fetchPets()
      changed?.(petId.value)
    },
  )

  return { pets, petId, pet, unknown, fetchPets, knownPets, listedPet, pickPet, concerns }
}
