import { computed, ref } from 'vue'

import { log, onLoad, onPullDownRefresh, phone, useScrollPage } from '@/phone'
import { parseAgreementInstanceId, type AgreementInstance, type AgreementSigner } from '@/utils/adoption/agreement'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { useLoaded } from '@/utils/page/loaded'
import { openAgreementSignPage } from '@/utils/page/navigation'
import { requireSignIn } from '@/utils/page/sign-in'
import { apiPath, safeDecode } from '@/utils/paths'
import { openCustomerServiceChat } from '@/utils/chat/customer-service'
import { recordsOf } from '@/utils/record'

import { saveImages } from './save-images'
import { pagesOf, variantOf, type AgreementFooterAction } from './view'

export const PROGRESS_ID = 'agreement-progress'

/** One agreement, and what its signer can do next. */
export function useAgreement() {
  const title = ref('承诺书详情')
  let id = 0
  const refreshing = ref(false)
  const saving = ref(false)
  let viewRecorded = false
  const { toElement } = useScrollPage()

  /** Who read or saved the letter; the page works without it. */
  const recordAccess = (action: string, channel: string) =>
    apiClient
      .post(apiPath`/agreements/instances/${id}/access-log`, { action, channel })
      .catch((error: unknown) => log.warn('an access to an agreement was not recorded', error))

  async function fetchAgreement() {
    if (!id) throw new Error('the address names no agreement')
    const { instance } = (await apiClient.get<{ instance?: AgreementInstance } | undefined>(apiPath`/agreements/instances/${id}`)) ?? {}
    if (!instance) throw new Error('当前承诺书详情暂时不可用')
    if (!viewRecorded) void recordAccess('viewed', 'detail_page')
    viewRecorded = true
    return { ...instance, signers: recordsOf<AgreementSigner>(instance.signers) }
  }

  const {
    value: agreement,
    state,
    reload,
  } = useLoaded(fetchAgreement, error => {
    log.error('the agreement could not be loaded', error)
    if (agreement.value) void showAppToast({ title: errorText(error, '加载承诺书详情失败'), type: 'error' })
  })

  onLoad(query => {
    id = parseAgreementInstanceId(safeDecode(query.id))
    title.value = safeDecode(query.title).trim() || title.value
  })
  requireSignIn(() => reload())
  onPullDownRefresh(refresh)

  async function refresh() {
    refreshing.value = true
    await reload()
    refreshing.value = false
  }

  const preview = (current = 0) =>
    phone.images
      .preview({ urls: agreement.value ? pagesOf(agreement.value) : [], current })
      .catch((error: unknown) => log.error('the pages of an agreement did not open', error))

  const actions: Record<AgreementFooterAction, () => unknown> = {
    refresh,
    preview: () => preview(),
    'scroll-progress': () => toElement(`#${PROGRESS_ID}`, 240),
    'continue-sign': () => openAgreementSignPage({ instanceId: id, title: '承诺书签署' }),
    'contact-service': () => openCustomerServiceChat(),
  }

  return {
    title,
    agreement,
    state,
    variant: computed(() => agreement.value && variantOf(agreement.value)),
    refreshing,
    saving,
    reload,
    preview,
    run: (action: AgreementFooterAction) => actions[action](),

    async savePages() {
      const urls = agreement.value ? pagesOf(agreement.value) : []
      if (!urls.length || saving.value) return
      saving.value = true
      await saveImages(urls, () => recordAccess('save_requested', 'app_album'))
      saving.value = false
    },
  }
}
