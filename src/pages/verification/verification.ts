import { computed, ref, shallowRef } from 'vue'

import { log, now } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { latestRun } from '@/utils/latest'
import { numberOf } from '@/utils/numbers'
import { requireSignIn } from '@/utils/page/sign-in'
import { refreshUserInfo } from '@/utils/user/own-record'

import { useCardPhotos } from './card-photos'
import { useHandOff } from './hand-off'
import { PENDING, REJECTED, timeOf, VERIFIED, type RecordAnswer, type VerificationRecord } from './record'
import { useIdentitySnapshot } from './snapshot'

export type PageMode = 'success' | 'fail' | 'handoff' | 'ocr-error' | 'confirm' | 'default'

/** The way from two photos of the card to the face check; how far it has come is the backend's to say. */
export function useVerification() {
  const snapshot = useIdentitySnapshot()
  const { identitySnapshot, persistIdentitySnapshot } = snapshot
  const runs = latestRun()

  const verificationInfo = shallowRef<VerificationRecord>()
  /** The user starts over after a refusal: what the backend still holds of it doesn't count. */
  const isResubmitMode = ref(false)
  /** Only the backend knows how far it has come: without its answer the page has nothing to show. */
  const state = ref<'loading' | 'failed' | 'ready'>('loading')

  const status = computed(() => numberOf(verificationInfo.value?.status))
  const hasPendingVerification = computed(() => {
    const { certify_id, certify_url } = verificationInfo.value ?? {}
    return status.value !== VERIFIED && status.value !== REJECTED && !isResubmitMode.value && Boolean(certify_id || certify_url)
  })

  const cardPhotos = useCardPhotos(({ name, birth, validPeriod }, record) => {
    runs.cancel()
    verificationInfo.value = record
    persistIdentitySnapshot({ real_name: name, birth, valid_period: validPeriod })
  })
  const { card, ocrError } = cardPhotos
  const { startH5Verify, openH5Page, isLoading } = useHandOff({ card, verificationInfo })

  const pageMode = computed((): PageMode => {
    if (status.value === VERIFIED) return 'success'
    if (status.value === REJECTED && !isResubmitMode.value) return 'fail'
    if (isLoading.value || hasPendingVerification.value) return 'handoff'
    if (ocrError.value) return 'ocr-error'
    return card.value ? 'confirm' : 'default'
  })

  async function fetchVerificationInfo() {
    if (isResubmitMode.value) return
    const isLatest = runs.begin()
    if (state.value === 'failed') state.value = 'loading'
    try {
      const { verification } = (await apiClient.get<RecordAnswer | undefined>('/verification', {}, true)) ?? {}
      if (!isLatest()) return
      verificationInfo.value = verification
      if (verification) remember(verification)
      if (verification?.certify_id && status.value === PENDING) await confirmVerification(verification.certify_id, isLatest)
      state.value = 'ready'
    } catch (error) {
      log.error('the verification could not be loaded', error)
      if (!isLatest()) return
      if (state.value === 'loading') state.value = 'failed'
      void showAppToast({ title: '获取认证信息失败', type: 'error' })
    }
  }

  /** Back from the identity check, the backend is asked for its result. Without one everything stays as it is. */
  async function confirmVerification(certifyId: string, isLatest: () => boolean) {
    try {
      const { verification } =
        (await apiClient.post<RecordAnswer | undefined>('/verification/complete', { certify_id: certifyId }, true, {
          silentError: true,
        })) ?? {}
      if (!verification || !isLatest()) return
      const before = verificationInfo.value
      verificationInfo.value = {
        ...before,
        ...verification,
        certify_id: verification.certify_id || before?.certify_id,
        certify_url: verification.certify_url || before?.certify_url,
      }
      remember(verification, new Date(now()).toISOString())
      // The pages below tell whether their user is verified.
      if (status.value === VERIFIED) await refreshUserInfo()
    } catch (error) {
      log.warn('the result of an identity check is not there yet', error)
    }
  }

  /** Without a time of its own, a verification has the one that is known, or the moment in which it was passed. */
  function remember(record: VerificationRecord, passedAt = identitySnapshot.value.verified_at) {
    const { real_name, birth, valid_period } = record
    if (!real_name && !birth && !valid_period && status.value !== VERIFIED) return
    persistIdentitySnapshot({
      ...(real_name && { real_name }),
      ...(birth && { birth }),
      ...(valid_period && { valid_period }),
      ...(status.value === VERIFIED && { verified_at: timeOf(record) || passedAt }),
    })
  }

  function resetOcrDraft() {
    cardPhotos.resetPhotos()
    persistIdentitySnapshot({ real_name: '', birth: '', valid_period: '' })
  }

  function startResubmit() {
    runs.cancel()
    isResubmitMode.value = true
    verificationInfo.value = undefined
    cardPhotos.resetPhotos()
    snapshot.clearIdentitySnapshot()
  }

  requireSignIn(() => {
    snapshot.restoreIdentitySnapshot()
    return fetchVerificationInfo()
  })

  return {
    ...cardPhotos,
    verificationInfo,
    realName: computed(() => identitySnapshot.value.real_name || verificationInfo.value?.real_name),
    verifiedAt: computed(() => identitySnapshot.value.verified_at || timeOf(verificationInfo.value ?? {})),
    state,
    fetchVerificationInfo,
    pageMode,
    hasPendingVerification,
    isLoading,
    resetOcrDraft,
    startResubmit,
    startH5Verify,
    openH5Page,
  }
}
