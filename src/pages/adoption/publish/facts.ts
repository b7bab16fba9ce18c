import { computed, ref, shallowRef } from 'vue'

import { log, phone } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppActionSheet } from '@/utils/device/feedback'
import { fieldsOf, recordsOf } from '@/utils/record'

import { getGenderMeta, sterilizedLabel, type AdoptionPost } from '../post'

interface Choice {
  id: number
  name: string
}
interface PetType extends Choice {
  breeds?: Choice[]
}

const GENDERS = ['male', 'female', 'unknown'] as const
const STERILIZED = [
  ['1', true],
  ['0', false],
  ['', undefined],
] as const

const nothingKnown = () => ({
  typeId: null as number | null,
  breedId: null as number | null,
  gender: '' as '' | (typeof GENDERS)[number],
  birthDate: '',
  sterilized: '' as '1' | '0' | '',
})

/** What a giver may say of the animal besides its name and story. */
export function usePetFacts() {
  const facts = ref(nothingKnown())
  const types = shallowRef<PetType[]>([])
  const type = computed(() => types.value.find(({ id }) => Number(id) === Number(facts.value.typeId)))
  const breeds = computed(() => recordsOf<Choice>(type.value?.breeds))
  const breed = computed(() => breeds.value.find(({ id }) => Number(id) === Number(facts.value.breedId)))

  /** A breed that its type doesn't have goes; without the types nobody knows. */
  function dropStrangeBreed() {
    if (types.value.length && !breed.value) facts.value.breedId = null
  }

  const sterilized = computed(() => sterilizedLabel(STERILIZED.find(([value]) => value === facts.value.sterilized)?.[1]))

  return {
    facts,
    type,
    breeds,
    breed,
    sterilized,
    summary: computed(() =>
      [
        type.value?.name,
        breed.value?.name,
        facts.value.gender && getGenderMeta(facts.value.gender).label,
        sterilized.value,
        facts.value.birthDate,
      ]
        .filter(Boolean)
        .slice(0, 3),
    ),

    async loadTypes() {
      try {
        types.value = recordsOf<PetType>(fieldsOf(await apiClient.get('/pets/options')).types)
        dropStrangeBreed()
      } catch (error) {
        log.warn('no pet types to choose from', error)
      }
    },

    begin(post: AdoptionPost) {
      const { pet_type_id: typeId, pet_breed_id: breedId, gender, birth_date: birthDate, sterilized: isSterilized } = post
      facts.value = {
        typeId: typeId ?? null,
        breedId: breedId ?? null,
        gender: gender === 'male' || gender === 'female' ? gender : '',
        birthDate: String(birthDate ?? '').slice(0, 10),
        sterilized: STERILIZED.find(([, value]) => value === isSterilized)?.[0] ?? '',
      }
      dropStrangeBreed()
    },

    async chooseType() {
      const items = types.value.map(({ name }) => name)
      const index = await phone.pickers.choice({ title: '宠物类型', items, index: type.value && types.value.indexOf(type.value) })
      if (index === undefined) return
      facts.value.typeId = types.value[index]?.id ?? null
      facts.value.breedId = null
    },

    async chooseBreed() {
      const items = breeds.value.map(({ name }) => name)
      const index = await phone.pickers.choice({ title: '品种', items, index: breed.value && breeds.value.indexOf(breed.value) })
      if (index !== undefined) facts.value.breedId = breeds.value[index]?.id ?? null
    },

    /** The chosen one a second time takes the choice back. */
    chooseGender: (gender: (typeof GENDERS)[number]) => (facts.value.gender = facts.value.gender === gender ? '' : gender),

    async chooseBirthDate() {
      const date = await phone.pickers.date({ title: '出生日期', value: facts.value.birthDate || undefined })
      if (date !== undefined) facts.value.birthDate = date
    },

    async chooseSterilized() {
      const chosen = await showAppActionSheet({ itemList: ['已绝育', '未绝育', '未知'] }).catch(() => null)
      if (chosen) facts.value.sterilized = STERILIZED[chosen.tapIndex]?.[0] ?? ''
    },

    payload() {
      const { typeId, breedId, gender, birthDate, sterilized: state } = facts.value
      return {
        pet_type_id: typeId,
        pet_breed_id: breedId,
        gender: gender === 'unknown' ? '' : gender,
        birth_date: birthDate,
        sterilized: state,
      }
    },
  }
}

export type PetFacts = ReturnType<typeof usePetFacts>
