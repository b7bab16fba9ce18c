import type { Ref } from 'vue'

import { navigateTo, redirectTo } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { buildWebUrl, openPage } from '@/utils/page/navigation'
import { useSubmit } from '@/utils/page/submit'
import { withQuery } from '@/utils/paths'
import { firstText } from '@/utils/text'
import { validateHttpUrl } from '@/utils/web-url'

import { handOver } from './check-address'
import type { IdentityCard, VerificationRecord } from './record'

const VERIFY_H5_PATH = '/verify/h5'

interface Verification {
  card: Ref<IdentityCard | undefined>
  verificationInfo: Ref<VerificationRecord | undefined>
}

/** Leads to the page of the identity-check service, where the user's face is compared with the card. */
export function useHandOff({ card, verificationInfo }: Verification) {
  const auth = useAuthStore()
  let h5BridgeUrl = ''

  const { run, busy: isLoading } = useSubmit(
    async ({ idNumber }: IdentityCard) => {
      h5BridgeUrl = buildVerifyH5Url(await createVerificationBridgeTicket(idNumber))
      await openCheck()
    },
    { loading: '跳转中...', failed: error => errorText(error, '创建认证链接失败', ['message']) },
  )

  function startH5Verify() {
    if (!card.value) void showAppToast({ title: '请先完成身份证正反面上传', type: 'warning' })
    else if (!auth.token) void showAppToast({ title: '请先登录后再进行实名认证', type: 'warning' })
    else void run(card.value)
  }

  /** This visit's own check, else the one that the backend knows to be running. */
  async function openCheck() {
    const address = h5BridgeUrl || verificationInfo.value?.certify_url
    if (!address) return void showAppToast({ title: '暂无认证链接，请稍后重试', type: 'error' })
    const check = validateHttpUrl(address)
    if (!check.ok) return void showAppToast({ title: check.message, type: 'warning' })
    handOver(check.url)
    await openPage(withQuery('/pages/verification/webview', { url: check.url, title: '实名认证' }), [redirectTo, navigateTo])
  }

  const { run: openH5Page } = useSubmit(openCheck, {})

  return { startH5Verify, openH5Page, isLoading }
}

async function createVerificationBridgeTicket(idNumber: string): Promise<string> {
  const answer = await apiClient.post<{ ticket?: string } | undefined>('/verification/bridge-ticket', { id_number: idNumber }, true)
  const ticket = firstText(answer?.ticket)
  if (!ticket) throw new Error('创建认证凭据失败')
  return ticket
}

const buildVerifyH5Url = (ticket: string) => buildWebUrl(withQuery(VERIFY_H5_PATH, { ticket }))
