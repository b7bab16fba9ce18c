import { computed, ref, shallowRef } from 'vue'

import { log, now } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { uploadFileToServer } from '@/utils/api/upload'
import { chooseImageWithPermission } from '@/utils/device/camera'
import { showAppToast } from '@/utils/device/feedback'
import { latestRun } from '@/utils/latest'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'

import { useHandOff } from './hand-off'
import { buildOcrError, REJECTED, timeOf, VERIFIED, type CardSide, type OcrError, type VerificationRecord } from './record'
import { useIdentitySnapshot, type VerificationSnapshot } from './snapshot'

interface RecordAnswer {
  verification?: VerificationRecord
}
interface OcrAnswer extends RecordAnswer {
  detected_id_number?: string
}

export type PageMode = 'success' | 'fail' | 'handoff' | 'ocr-error' | 'confirm' | 'default'

const NO_PHOTOS: Record<CardSide, string> = { front: '', back: '' }
const NOBODY = { real_name: '', id_number: '', birth: '', valid_period: '' }

/** The way from two photos of the card to the face check; how far it has come is the backend's to say. */
export function useVerification() {
  const auth = useAuthStore()
  const snapshot = useIdentitySnapshot()
  const { identitySnapshot, persistIdentitySnapshot } = snapshot
  const runs = latestRun()

  const photos = ref({ ...NO_PHOTOS })
  const verificationInfo = shallowRef<VerificationRecord>()
  const uploadingSide = ref<CardSide>()
  const ocrError = ref<OcrError>()
  /** The user starts over after a refusal: what the backend still holds of it doesn't count. */
  const isResubmitMode = ref(false)
  /** The backend has been asked once. */
  const known = ref(false)

  const identity = computed(() => {
    const { real_name, birth, valid_period } = verificationInfo.value ?? {}
    const seen = identitySnapshot.value
    return {
      name: seen.real_name || real_name,
      idNumber: seen.id_number,
      birth: seen.birth || birth,
      validPeriod: seen.valid_period || valid_period,
    }
  })
  const isFormValid = computed(() => {
    const { name, idNumber } = identity.value
    return Boolean(photos.value.front && photos.value.back && name && idNumber)
  })
  const isRejected = computed(() => verificationInfo.value?.status === REJECTED)
  const hasPendingVerification = computed(() => {
    const { status, certify_id, certify_url } = verificationInfo.value ?? {}
    return status !== VERIFIED && !isRejected.value && !isResubmitMode.value && Boolean(certify_id || certify_url)
  })

  const { startH5Verify, openH5Page, isLoading } = useHandOff({ isFormValid, identity, verificationInfo })

  const pageMode = computed((): PageMode => {
    if (verificationInfo.value?.status === VERIFIED) return 'success'
    if (isRejected.value && !isResubmitMode.value) return 'fail'
    if (isLoading.value || hasPendingVerification.value) return 'handoff'
    if (ocrError.value) return 'ocr-error'
    return isFormValid.value ? 'confirm' : 'default'
  })

  async function fetchVerificationInfo() {
    if (isResubmitMode.value) return
    const isLatest = runs.begin()
    try {
      const { verification } = (await apiClient.get<RecordAnswer | undefined>('/verification', {}, true)) ?? {}
      if (!isLatest()) return
      verificationInfo.value = verification
      if (!verification) return
      remember(verification)
      if (verification.certify_id && hasPendingVerification.value) await confirmVerification(verification.certify_id, isLatest)
    } catch (error) {
      log.error('the verification could not be loaded', error)
      if (isLatest()) void showAppToast({ title: '获取认证信息失败', type: 'error' })
    } finally {
      known.value = true
    }
  }

  /** Back from the identity check, the backend is asked for its result. Without one everything stays as it is. */
  async function confirmVerification(certifyId: string, isLatest: () => boolean) {
    try {
      const answer = await apiClient.post<RecordAnswer | undefined>('/verification/complete', { certify_id: certifyId }, true, {
        silentError: true,
      })
      if (isLatest()) applyVerification(answer?.verification)
    } catch (error) {
      log.warn('the result of an identity check is not there yet', error)
    }
  }

  function applyVerification(record?: VerificationRecord) {
    if (!record) return
    const before = verificationInfo.value
    verificationInfo.value = {
      ...before,
      ...record,
      certify_id: record.certify_id || before?.certify_id,
      certify_url: record.certify_url || before?.certify_url,
    }
    remember(record)
  }

  function remember(record: VerificationRecord) {
    const { real_name, birth, valid_period, status } = record
    if (!real_name && !birth && !valid_period && status !== VERIFIED) return
    const patch: Partial<VerificationSnapshot> = {
      ...(real_name && { real_name }),
      ...(birth && { birth }),
      ...(valid_period && { valid_period }),
    }
    if (status === VERIFIED) patch.verified_at = timeOf(record) || identitySnapshot.value.verified_at || new Date(now()).toISOString()
    persistIdentitySnapshot(patch)
  }

  async function chooseImage(side: CardSide) {
    if (ocrLoading.value) return
    const [path] = (await chooseImageWithPermission({ count: 1, sizeType: ['compressed'] }))?.tempFilePaths ?? []
    if (!path) return
    ocrError.value = undefined
    photos.value = { ...photos.value, [side]: path }
    // Until it is read, nobody knows whose card this is.
    persistIdentitySnapshot(NOBODY)
    if (!photos.value.front || !photos.value.back) return
    uploadingSide.value = side
    await runOcr()
    uploadingSide.value = undefined
  }

  const { run: runOcr, busy: ocrLoading } = useSubmit(recognise, {
    done: '识别成功',
    failed: error => buildOcrError(error).message,
    logged: 'an identity card could not be read',
  })

  async function recognise() {
    try {
      const [front, back] = await Promise.all([uploadIdCardTemp('front'), uploadIdCardTemp('back')])
      if (!front || !back) throw new Error('请上传身份证正反面照片')
      const card = { front_temp_id: front, back_temp_id: back }
      const { verification, detected_id_number } = (await apiClient.post<OcrAnswer | undefined>('/verification/ocr', card, true)) ?? {}
      runs.cancel()
      applyVerification(verification)
      persistIdentitySnapshot({ id_number: detected_id_number ?? '' })
    } catch (error) {
      ocrError.value = buildOcrError(error)
      throw error
    }
  }

  async function uploadIdCardTemp(side: CardSide): Promise<string | number | undefined> {
    if (!auth.token) throw new Error('请先登录后再进行实名认证')
    const photo = { url: '/verification/ocr/upload', filePath: photos.value[side], formData: { side }, token: auth.token }
    return (await uploadFileToServer<{ temp_id?: string | number } | undefined>(photo))?.temp_id
  }

  function resetOcrDraft() {
    ocrError.value = undefined
    photos.value = { ...NO_PHOTOS }
    persistIdentitySnapshot(NOBODY)
  }

  function startResubmit() {
    runs.cancel()
    isResubmitMode.value = true
    verificationInfo.value = undefined
    resetOcrDraft()
    snapshot.clearIdentitySnapshot()
  }

  requireSignIn(() => {
    snapshot.restoreIdentitySnapshot()
    return fetchVerificationInfo()
  })

  return {
    photos,
    uploadingSide,
    ocrError,
    verificationInfo,
    identity,
    verifiedAt: computed(() => identitySnapshot.value.verified_at || timeOf(verificationInfo.value ?? {})),
    known,
    pageMode,
    hasPendingVerification,
    isLoading,
    chooseImage,
    resetOcrDraft,
    startResubmit,
    startH5Verify,
    openH5Page,
  }
}
