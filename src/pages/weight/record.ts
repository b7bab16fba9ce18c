import { computed, ref } from 'vue'

import { bus } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { roundTo } from '@/utils/numbers'
import { goBack } from '@/utils/page/leave'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { getWeightUnitSymbol } from '@/utils/pet/profile'

import { useFormCheck, type Wrong } from './form-check'
import { usePagePet } from './page-pet'
import { checkRecordTime, useRecordTime } from './record-time'

const HEAVIEST = 99_999.999

/** What is wrong with a typed weight; empty when nothing is. */
function checkWeight(text: string): string {
  if (!text) return '请输入体重'
  const weight = text.trim() ? Number(text) : Number.NaN
  return weight > 0 && weight <= HEAVIEST ? '' : '请输入有效的体重数值'
}

export function useWeightForm(givenPet: number) {
  const pagePet = usePagePet({ petId: givenPet, prefers: 'app', isForm: true })
  const { petId, pet } = pagePet
  const check = useFormCheck()
  const when = useRecordTime()
  const weight = ref('')
  const note = ref('')
  const unit = computed(() => getWeightUnitSymbol(pet.value ?? {}))
  const unitName = computed(() => {
    const named = pet.value?.weight_unit
    return (typeof named === 'object' && named.name) || unit.value
  })

  function validate(petSeen: boolean): Wrong | undefined {
    if (!petSeen || petId.value === undefined) return ['pet', '请选择宠物']
    const [wrongWeight, wrongTime] = [checkWeight(weight.value), checkRecordTime(when.date.value, when.time.value)]
    if (wrongWeight) return ['weight', wrongWeight]
    return wrongTime ? ['time', wrongTime] : undefined
  }

  const {
    run: send,
    busy: saving,
    leaving: saved,
  } = useSubmit(
    (id: number) => {
      const body = { weight: roundTo(Number(weight.value), 3), unit: unit.value, recorded_at: when.recordedAt(), note: note.value }
      return apiClient.post(apiPath`/pets/${id}/weights`, body, true)
    },
    {
      done: '记录成功',
      logged: '记录体重失败',
      refused: pagePet.fetchPets,
      follow: () => bus.emit('weightRecordUpdated'),
      leave: () => goBack('/pages/weight/history'),
      after: 1200,
    },
  )

  async function save() {
    // Pets that had to be asked for at this tap are shown first: nobody has seen yet whose record it would be.
    const petSeen = !pagePet.unknown.value
    if ((await pagePet.knownPets()) && check.passes(validate(petSeen))) void send(petId.value!)
  }

  return { ...pagePet, ...check, when, weight, note, unit, unitName, saving, saved, save }
}
