import { computed, reactive, ref, shallowRef } from 'vue'

import { bus, log, navigateBack, now } from '@/phone'
import { apiClient } from '@/utils/api-client'
import { hideAppLoading, showAppLoading, showAppToast } from '@/utils/app-feedback'
import { chooseImageWithPermission } from '@/utils/camera'
import { usePageTimers } from '@/utils/page-timers'
import { apiPath } from '@/utils/paths'
import { deriveBirthPrecision, type PetProfile } from '@/utils/pet-profile'
import {
  buildTypeOptions,
  currentBreedOptions,
  findTypeOption,
  upsertBreedOption,
  type BackendPetType,
  type PetBreed,
  type PetTypeOption,
} from '@/utils/pet-types'
import { trackEvent } from '@/utils/tracker'
import { uploadPetImage } from '@/utils/upload'

import type { Birthday } from './birthday'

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

interface BreedCheckResult {
  decision?: string
  breed?: Partial<PetBreed>
  message?: string
  normalizedName?: string
}

export const LONGEST_NAME = 20

const TEXTS = {
  add: { saved: '保存成功', failed: '保存失败，请重试', logged: '添加宠物失败:' },
  edit: { saved: '更新成功', failed: '更新失败，请重试', logged: '更新宠物失败:' },
}

const warn = (title: string) => void showAppToast({ title, type: 'warning' })

/** The form of a new pet, or of the pet with this id. */
export function usePetForm(petId: number, prefill?: PetProfilePrefill) {
  const mode = petId ? 'edit' : 'add'
  const timers = usePageTimers()

  const form = reactive({ name: '', breed: '', gender: '弟弟', avatar: '' })
  const birthday = ref<Birthday>({ date: '', precision: '', label: '' })
  const types = shallowRef<PetTypeOption[]>([])
  const typeId = ref<PetTypeOption['id']>()
  const photoPath = ref('')
  const state = ref<'loading' | 'failed' | 'ready'>('loading')
  const saving = ref(false)
  /** Stays on after a save, until the page has left. */
  const saved = ref(false)
  const showNameError = ref(false)
  const breedChecking = ref(false)

  const type = computed(() => types.value.find(({ id }) => id === typeId.value))
  const breeds = computed(() => currentBreedOptions(type.value))

  async function fetchPetOptions() {
    try {
      const answer = await apiClient.get<{ types?: BackendPetType[] }>('/pets/options')
      types.value = buildTypeOptions(answer?.types)
    } catch (error) {
      log.error('获取宠物配置失败:', error)
      types.value = buildTypeOptions()
    }
  }

  async function load() {
    state.value = 'loading'
    if (mode === 'edit') void showAppLoading({ title: '加载中...' })
    try {
      const [pet] = await Promise.all([mode === 'edit' ? fetchPet() : null, fetchPetOptions()])
      if (mode === 'add') startNew()
      else if (pet) fill(pet)
      state.value = mode === 'add' || pet ? 'ready' : 'failed'
    } catch (error) {
      log.error('加载宠物信息失败:', error)
      void showAppToast({ title: '加载宠物信息失败', type: 'error' })
      state.value = 'failed'
    } finally {
      if (mode === 'edit') void hideAppLoading()
    }
  }

  async function fetchPet(): Promise<PetProfile | undefined> {
    const { pet } = (await apiClient.get<{ pet?: PetProfile }>(apiPath`/pets/${petId}`, {}, true)) ?? {}
    if (!pet) warn('未找到宠物信息')
    return pet
  }

  function fill(pet: PetProfile) {
    Object.assign(form, { name: pet.name || '', gender: pet.gender || '未知', avatar: pet.avatar || '' })
    const date = pet.birth_date || ''
    birthday.value = { date, precision: pet.birth_date_precision || deriveBirthPrecision(date), label: '' }
    applyPetTypeAndBreed(pet.type, pet.breed)
  }

  /** A breed that the catalogue lacks joins its type, so that it can stay chosen. */
  function applyPetTypeAndBreed(typeName?: string, breedName = '') {
    const found = findTypeOption(types.value, typeName)
    form.breed = breedName.trim()
    typeId.value = found?.id
    if (found && form.breed && !found.breeds.some(({ name }) => name === form.breed)) {
      types.value = upsertBreedOption(types.value, found.id, { id: `custom-breed-${now()}`, name: form.breed })
    }
  }

  function startNew() {
    typeId.value = types.value[0]?.id
    if (!prefill) return
    const { name, avatar, gender, type_id: id, type: typeName, breed, birth_date: birthDate } = prefill
    if (name) form.name = name
    if (avatar) form.avatar = avatar
    if (gender && ['弟弟', '妹妹', '未知'].includes(gender)) form.gender = gender
    const known = types.value.find(
      option => (id && String(option.id) === id) || (typeName && [option.name, option.displayName].includes(typeName)),
    )
    if (known) typeId.value = known.id
    if (breed) form.breed = breed.trim()
    const date = /^\d{4}-\d{2}-\d{2}/.exec(birthDate ?? '')?.[0]
    if (date) birthday.value = { date, precision: deriveBirthPrecision(date), label: '' }
  }

  function selectType(option: PetTypeOption) {
    typeId.value = option.id
    form.breed = ''
  }

  async function choosePhoto() {
    const chosen = await chooseImageWithPermission({ count: 1, sizeType: ['compressed'] })
    photoPath.value = chosen?.tempFilePaths[0] ?? photoPath.value
  }

  /** Lets the service match or add a breed that is not in the list; true when one was chosen. */
  async function requestBreedAiCheck(keyword: string): Promise<boolean> {
    const name = keyword.trim()
    if (!name) return (warn('请输入品种名称'), false)
    if (typeId.value === undefined) return (warn('请先选择宠物类型'), false)
    if (breedChecking.value) return false
    const checkedType = typeId.value
    breedChecking.value = true
    void showAppLoading({ title: '智能匹配中...' })
    try {
      const result = await apiClient.post<BreedCheckResult>(apiPath`/pets/types/${checkedType}/breeds/ai-check`, { name })
      if (!result?.breed || result.decision === 'reject') return (warn(result?.message || '未找到该品种'), false)
      const breed = result.breed.name?.trim() || result.normalizedName || name
      types.value = upsertBreedOption(types.value, checkedType, { ...result.breed, name: breed })
      form.breed = breed
      warn(result.message || (result.decision === 'created' ? '已新增并选择该品种' : '已为你匹配现有品种'))
      return true
    } catch (error) {
      log.error('智能添加品种失败:', error)
      void showAppToast({ title: '智能识别失败，请稍后重试', type: 'error' })
      return false
    } finally {
      breedChecking.value = false
      void hideAppLoading()
    }
  }

  function validateForm(): string {
    const name = form.name.trim()
    showNameError.value = !name
    if (!name) return '请输入宠物名字'
    if (name.length > LONGEST_NAME) return `宠物名称需为1-${LONGEST_NAME}个字符`
    return type.value ? '' : '请选择宠物类型'
  }

  const buildPayload = () => ({
    name: form.name.trim(),
    type: type.value?.name,
    breed: form.breed.trim(),
    gender: form.gender || '未知',
    birth_date: birthday.value.date,
    ...(birthday.value.date && birthday.value.precision && { birth_date_precision: birthday.value.precision }),
    avatar: form.avatar,
  })

  async function submitForm() {
    if (saving.value || saved.value || state.value !== 'ready') return
    const wrong = validateForm()
    if (wrong) return warn(wrong)
    saving.value = true
    try {
      if (photoPath.value) form.avatar = (await uploadPetImage(photoPath.value)).url
      if (mode === 'edit') await apiClient.put(apiPath`/pets/${petId}`, buildPayload(), true)
      else await apiClient.post('/pets/add', buildPayload(), true)
      saved.value = true
      void showAppToast({ title: TEXTS[mode].saved, type: 'success', icon: 'success' })
      bus.emit('petUpdated')
      trackEvent('pet_profile_saved', { mode, ...(prefill && { source: 'adoption_welcome' }) })
      timers.after(1000, navigateBack)
    } catch (error) {
      log.error(TEXTS[mode].logged, error)
      void showAppToast({ title: TEXTS[mode].failed, type: 'error' })
    } finally {
      saving.value = false
    }
  }

  return {
    mode,
    form,
    birthday,
    types,
    type,
    breeds,
    photoPath,
    state,
    saving,
    saved,
    showNameError,
    breedChecking,
    load,
    selectType,
    choosePhoto,
    requestBreedAiCheck,
    submitForm,
  }
}
