import { computed, ref, shallowRef, watch } from 'vue'

import { bus, log, navigateTo, useBackEnds } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { usePhotos } from '@/utils/api/photos'
import { uploadPetImage } from '@/utils/api/upload'
import { hideAppLoading, showAppLoading, showAppModal, showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { useLoaded } from '@/utils/page/loaded'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { fieldsOf } from '@/utils/record'
import { trackEvent } from '@/utils/tracker'

import { fetchAdoptionConfig, fetchAdoptionPost } from '../calls'
import { manualLocationFrom, usePlaceField } from '../place'
import type { AdoptionPost, AssuranceSnapshot } from '../post'
import { ensureUserInfoLocation } from '../viewer'
import { usePetFacts } from './facts'
import { snapshotOf } from './snapshot'

export const MOST_PHOTOS = 6
const LAST_STEP = 3
const DEFAULT_ASSURANCE_BENEFITS = ['申请人需先完成平台实名档案核验', '含证件信息核验与实人认证链路', '帮助筛掉资料不完整的低质量申请']

async function askForVerification() {
  const { confirm } = await showAppModal({
    title: '发布需先实名认证',
    content: '为保障领养安全，发布领养信息前需完成平台实名认证。是否现在去认证？',
    confirmText: '去认证',
    cancelText: '暂不',
  })
  if (confirm) void navigateTo('/pages/verification/index')
}

/** A new post in three steps, or the post with this id on one form. */
export function usePublishForm(postId: number) {
  const isEdit = postId > 0
  const step = ref(1)
  const name = ref('')
  const story = ref('')
  const photos = usePhotos({ most: MOST_PHOTOS, upload: uploadPetImage, atOnce: true })
  const facts = usePetFacts()
  const factsOpen = ref(false)
  const place = usePlaceField()
  const verifiedOnly = ref(true)
  const offeredAssurance = shallowRef<AssuranceSnapshot>()
  const {
    value: post,
    state,
    reload,
  } = useLoaded(
    () => fetchAdoptionPost(postId),
    error => {
      log.error('the post to edit could not be loaded', error)
      void showAppToast({ title: '加载失败', type: 'error' })
    },
  )
  /** Set once it is saved: what a new post is shared with, nothing of an edited one. */
  const saved = shallowRef<Partial<AdoptionPost>>()

  const assurance = computed(() => post.value?.assurance_snapshot ?? offeredAssurance.value)
  const benefits = computed(() => {
    const texts: unknown = assurance.value?.benefits
    const said = Array.isArray(texts) ? texts.map(text => String(text).trim()).filter(Boolean) : []
    return said.length ? said : DEFAULT_ASSURANCE_BENEFITS
  })
  const hasPhotos = computed(() => photos.photos.value.length > 0 && !photos.uploading.value)
  const isComplete = computed(() => hasPhotos.value && name.value.trim() !== '' && !place.missing.value)

  watch(photos.uploading, uploading => void (uploading ? showAppLoading({ title: '上传中...', mask: true }) : hideAppLoading()))

  requireSignIn(load, { once: true })

  async function load() {
    await Promise.all([ensureUserInfoLocation(), facts.loadTypes(), loadAssurance(), loadPost()])
  }

  async function loadAssurance() {
    try {
      offeredAssurance.value = (await fetchAdoptionConfig())?.publishAssurance
    } catch (error) {
      log.warn('the texts of the real-name option are missing', error)
    }
  }

  /** The form shows only with the post in it, so that a save can't write blanks over what wasn't loaded. */
  async function loadPost() {
    if (isEdit && !post.value && (await reload())) fill(post.value!)
  }

  function fill(edited: AdoptionPost) {
    photos.begin(edited.photos ?? [])
    name.value = edited.pet_name ?? ''
    story.value = edited.remark || edited.story || ''
    facts.begin(edited)
    place.place.value = manualLocationFrom(edited)
    verifiedOnly.value = Boolean(edited.require_verified_applicants)
    factsOpen.value = Object.values(facts.facts.value).some(Boolean)
  }

  const payload = () => ({
    photos: photos.urls.value,
    pet_name: name.value.trim(),
    remark: story.value.trim(),
    ...facts.payload(),
    ...place.payload(),
    require_verified_applicants: verifiedOnly.value,
  })

  const { run: save, busy: saving } = useSubmit(
    async () => {
      if (await photos.uploadAll()) throw new Error('上传失败')
      return isEdit
        ? apiClient.put<undefined>(apiPath`/adoption/posts/${postId}`, payload(), true)
        : apiClient.post<{ post?: AdoptionPost } | undefined>('/adoption/posts', payload(), true, { silentError: true })
    },
    {
      failed(error) {
        if (fieldsOf(error).code !== 'PUBLISHER_REAL_NAME_REQUIRED') return errorText(error, isEdit ? '保存失败' : '发布失败')
        void askForVerification()
        return ''
      },
      logged: 'an adoption post could not be saved',
      follow(answer) {
        saved.value = isEdit ? {} : snapshotOf(answer?.post, payload())
        if (isEdit) bus.emit('adoption:post-edited', { postId })
        else trackEvent('adoption_publish_success', { publish_mode: verifiedOnly.value ? 'assurance' : 'open' })
      },
    },
  )

  function goTo(next: number) {
    step.value = next
    trackEvent('adoption_publish_step', { step: next })
  }
  useBackEnds(
    () => step.value > 1 && !saved.value,
    () => goTo(step.value - 1),
  )

  return {
    isEdit,
    step,
    name,
    story,
    photos,
    facts,
    factsOpen,
    place,
    verifiedOnly,
    assurance,
    benefits,
    state: computed(() => (isEdit ? state.value : 'ready')),
    saved,
    saving,
    load,
    /** The main button: what it says, and whether it may be pressed. */
    next: computed(() => {
      if (isEdit) return { text: saving.value ? '正在保存…' : '保存修改', enabled: isComplete.value }
      if (step.value === LAST_STEP) return { text: saving.value ? '正在发布…' : '免费发布', enabled: isComplete.value }
      return { text: '下一步', again: 'soon', enabled: step.value === 1 ? hasPhotos.value : isComplete.value }
    }),
    goOn: () => (isEdit || step.value === LAST_STEP ? save() : goTo(step.value + 1)),
  }
}
