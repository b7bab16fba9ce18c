import type { Ref } from 'vue'

import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { buildWebUrl, navigateWithFallback } from '@/utils/page/navigation'
import { useSubmit } from '@/utils/page/submit'
import { withQuery } from '@/utils/paths'
import { validateHttpUrl } from '@/utils/web-url'

import type { VerificationRecord } from './record'

const VERIFY_H5_PATH = '/verify/h5'

interface Verification {
  isFormValid: Ref<boolean>
  identity: Ref<{ idNumber: string }>
  verificationInfo: Ref<VerificationRecord | undefined>
}

/** Leads to the page of the identity-check service, where the user's face is compared with the card. */
export function useHandOff({ isFormValid, identity, verificationInfo }: Verification) {
  const auth = useAuthStore()
  let h5BridgeUrl = ''

  const { run, busy: isLoading } = useSubmit(
    async () => {
      h5BridgeUrl = buildVerifyH5Url(await createVerificationBridgeTicket())
      openH5Page()
    },
    { loading: '跳转中...', failed: error => errorText(error, '创建认证链接失败', ['message']) },
  )

  function startH5Verify() {
    if (!isFormValid.value) void showAppToast({ title: '请先完成身份证正反面上传', type: 'warning' })
    else if (!auth.token) void showAppToast({ title: '请先登录后再进行实名认证', type: 'warning' })
    else void run()
  }

  async function createVerificationBridgeTicket(): Promise<string> {
    const idNumber = identity.value.idNumber.trim()
    if (!idNumber) throw new Error('缺少身份证号码，请重新识别后再试')
    const answer = await apiClient.post<{ ticket?: string } | undefined>('/verification/bridge-ticket', { id_number: idNumber }, true)
    const ticket = answer?.ticket?.trim()
    if (!ticket) throw new Error('创建认证凭据失败')
    return ticket
  }

  /** This visit's own check, else the one that the backend knows to be running. */
  function openH5Page() {
    const address = h5BridgeUrl || verificationInfo.value?.certify_url
    if (!address) return void showAppToast({ title: '暂无认证链接，请稍后重试', type: 'error' })
    const check = validateHttpUrl(address)
    if (!check.ok) return void showAppToast({ title: check.message, type: 'warning' })
    navigateWithFallback('redirectTo', withQuery('/pages/verification/webview', { url: check.url, title: '实名认证' }))
  }

  return { startH5Verify, openH5Page, isLoading }
}

const buildVerifyH5Url = (ticket: string) => buildWebUrl(withQuery(VERIFY_H5_PATH, { ticket }))
