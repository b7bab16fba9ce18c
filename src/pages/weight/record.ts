import { computed, ref } from 'vue'

import { bus } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { goBack } from '@/utils/page/leave'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import type { PetProfile } from '@/utils/pet/profile'

import { roundTo } from './numbers'
import { usePagePet } from './page-pet'
import { checkRecordTime, useRecordTime } from './record-time'

const HEAVIEST = 99_999.999

export const unitOf = (pet: PetProfile | undefined): { symbol?: string; name?: string } =>
  typeof pet?.weight_unit === 'object' ? pet.weight_unit : {}

/** What is wrong with a typed weight; empty when nothing is. */
export function checkWeight(text: string): string {
  if (!text) return '请输入体重'
  const weight = text.trim() ? Number(text) : Number.NaN
  return weight > 0 && weight <= HEAVIEST ? '' : '请输入有效的体重数值'
}

export function useWeightForm(givenPet: number) {
  const pagePet = usePagePet({ petId: givenPet, prefers: 'app' })
  const { petId, pet } = pagePet
  const when = useRecordTime()
  const weight = ref('')
  const note = ref('')
  const unit = computed(() => unitOf(pet.value).symbol || 'kg')
  const unitName = computed(() => unitOf(pet.value).name || unit.value)

  function validate(): string {
    if (petId.value === undefined) return '请选择宠物'
    return checkWeight(weight.value) || checkRecordTime(when.date.value, when.time.value)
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
      follow: () => bus.emit('weightRecordUpdated'),
      leave: () => goBack('/pages/weight/history'),
      after: 1200,
    },
  )

  function save() {
    const wrong = validate()
    if (wrong) void showAppToast({ title: wrong, type: 'warning', icon: 'none' })
    else void send(petId.value!)
  }

  return { ...pagePet, when, weight, note, unit, unitName, saving, saved, save }
}
