import { computed, ref, shallowRef } from 'vue'

import { bus, log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { uploadPetImage } from '@/utils/api/upload'
import { hideAppLoading, showAppLoading, showAppToast } from '@/utils/device/feedback'
import { PORTRAIT_SIDE, usePhotoPicker } from '@/utils/device/photo-picker'
import { latestRun } from '@/utils/latest'
import { goBack } from '@/utils/page/leave'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { formatPetGenderLabel, type PetProfile } from '@/utils/pet/profile'
import {
  buildTypeOptions,
  findTypeOption,
  upsertBreedOption,
  type BackendPetType,
  type NewBreed,
  type PetTypeOption,
} from '@/utils/pet/types'
import { trackEvent } from '@/utils/tracker'

import { fetchPet } from '../pets'
import { storedBirthday } from './birthday'

/** What another screen knows of a new pet already. */
export interface PetProfilePrefill {
  name?: string
  type_id?: string
  type?: string
  breed?: string
  gender?: string
  birth_date?: string
  avatar?: string
}

export const LONGEST_NAME = 20

export const genderOptions = [
  { value: '弟弟', label: '弟弟', icon: 'gender-male' },
  { value: '妹妹', label: '妹妹', icon: 'gender-female' },
  { value: '未知', label: '不确定', icon: 'gender-unknown' },
] as const

const TEXTS = {
  add: { saved: '保存成功', failed: '保存失败，请重试', logged: '添加宠物失败:' },
  edit: { saved: '更新成功', failed: '更新失败，请重试', logged: '更新宠物失败:' },
}

const draftOf = ({
  name = '',
  avatar = '',
  gender,
  breed = '',
  birth_date: date,
  birth_date_precision: precision,
}: Partial<PetProfile>) => ({
  name,
  avatar,
  gender: formatPetGenderLabel(gender),
  breed: breed.trim(),
  birthday: storedBirthday(date, precision),
})

const warn = (title: string) => void showAppToast({ title, type: 'warning' })

/** The form of a new pet, or of the pet with this id. */
export function usePetForm(petId: number, prefill: PetProfilePrefill = {}) {
  const mode: keyof typeof TEXTS = petId ? 'edit' : 'add'

  const knownGender = genderOptions.find(({ value }) => value === prefill.gender)
  const draft = ref(draftOf({ ...prefill, gender: knownGender?.value ?? '弟弟' }))
  /** The built-in table until the backend's catalogue is there: a new pet needn't wait for it. */
  const types = shallowRef(buildTypeOptions())
  const typeKey = ref(prefilledType())
  const type = computed(() => types.value.find(({ key }) => key === typeKey.value) ?? types.value[0]!)
  const photoPath = ref('')
  const picker = usePhotoPicker(PORTRAIT_SIDE)
  const state = ref<'loading' | 'failed' | 'ready'>(mode === 'add' ? 'ready' : 'loading')
  const showNameError = ref(false)
  const loads = latestRun()

  // After a new sign-in what was typed is still there.
  requireSignIn(() => (mode === 'add' || state.value !== 'ready') && load(), { once: true })

  function prefilledType(): string | undefined {
    const { type_id: id, type: name } = prefill
    return types.value.find(option => (id && String(option.id) === id) || (name && [option.name, option.displayName].includes(name)))?.key
  }

  async function fetchPetOptions() {
    try {
      const { types: known } = await apiClient.get<{ types?: BackendPetType[] }>('/pets/options')
      types.value = buildTypeOptions(known)
      typeKey.value ??= prefilledType()
    } catch (error) {
      log.error('获取宠物配置失败:', error)
    }
  }

  async function load() {
    if (mode === 'add') return fetchPetOptions()
    const isLatest = loads.begin()
    state.value = 'loading'
    void showAppLoading({ title: '加载中...' })
    try {
      const [pet] = await Promise.all([fetchPet(petId), fetchPetOptions()])
      if (!isLatest()) return
      if (pet) fill(pet)
      else warn('未找到宠物信息')
      state.value = pet ? 'ready' : 'failed'
    } catch (error) {
      if (!isLatest()) return
      log.error('加载宠物信息失败:', error)
      void showAppToast({ title: '加载宠物信息失败', type: 'error' })
      state.value = 'failed'
    } finally {
      void hideAppLoading()
    }
  }

  function fill(pet: PetProfile) {
    draft.value = draftOf(pet)
    typeKey.value = findTypeOption(types.value, pet.type).key
    chooseBreed({ name: draft.value.breed })
  }

  function selectType({ key }: PetTypeOption) {
    typeKey.value = key
    draft.value.breed = ''
  }

  /** A breed that the chosen type lacks joins it. */
  function chooseBreed(breed: NewBreed) {
    types.value = upsertBreedOption(types.value, type.value.id, breed)
    draft.value.breed = breed.name
  }

  const choosePhoto = () => picker.pick(1, ([path]) => (photoPath.value = path ?? photoPath.value))

  function validateForm(): string {
    const name = draft.value.name.trim()
    showNameError.value = !name
    if (!name) return '请输入宠物名字'
    return name.length > LONGEST_NAME ? `宠物名称需为1-${LONGEST_NAME}个字符` : ''
  }

  function buildPayload() {
    const { name, breed, gender, birthday, avatar } = draft.value
    return {
      name: name.trim(),
      type: type.value.name,
      breed,
      gender,
      birth_date: birthday.date,
      birth_date_precision: birthday.precision || undefined,
      avatar,
    }
  }

  async function save() {
    await picker.arrived()
    if (photoPath.value) {
      draft.value.avatar = (await uploadPetImage(photoPath.value)).url
      // A further try sends the same picture.
      photoPath.value = ''
    }
    if (mode === 'edit') await apiClient.put(apiPath`/pets/${petId}`, buildPayload(), true)
    else await apiClient.post('/pets/add', buildPayload(), true)
  }

  const {
    run: send,
    busy: saving,
    leaving: saved,
  } = useSubmit(save, {
    done: TEXTS[mode].saved,
    failed: TEXTS[mode].failed,
    logged: TEXTS[mode].logged,
    follow() {
      bus.emit('petUpdated')
      trackEvent('pet_profile_saved', { mode, ...(Object.keys(prefill).length > 0 && { source: 'adoption_welcome' }) })
    },
    leave: () => goBack('/pages/pet/index'),
    after: 1000,
  })

  function submitForm() {
    const wrong = validateForm()
    if (wrong) warn(wrong)
    else void send()
  }

  return {
    mode,
    draft,
    types,
    type,
    photoPath,
    preparing: picker.preparing,
    state,
    saving,
    saved,
    showNameError,
    load,
    selectType,
    chooseBreed,
    choosePhoto,
    submitForm,
  }
}
