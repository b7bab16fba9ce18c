import { ref } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import type { LoginSessionGrant } from '@/utils/api/session'
import { hideAppLoading, showAppLoading, showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { fieldsOf } from '@/utils/record'

export function usePasswordSignIn(finishSignIn: (grant: LoginSessionGrant) => Promise<void>) {
  const identifier = ref('')
  const password = ref('')
  /** Stays set after a success, until the page has left. */
  let signingIn = false

  async function signIn() {
    if (signingIn) return
    const account = identifier.value.trim()
    if (!account || !password.value.trim()) {
      return void showAppToast({ title: '请输入账号ID或手机号和密码', type: 'warning' })
    }
    signingIn = true
    void showAppLoading({ title: '登录中...' })
    try {
      const answer = await apiClient.post<LoginSessionGrant>('/user/login/password', { identifier: account, password: password.value })
      await finishSignIn(answer)
    } catch (error) {
      log.error('the sign-in by password failed', error)
      void hideAppLoading()
      signingIn = false
      if (!fieldsOf(error).handled) void showAppToast({ title: failureText(error), type: 'error' })
    }
  }

  return { identifier, password, signIn }
}

const FAILURES = new Map<unknown, (retryAfter: number) => string>([
  ['INVALID_IDENTIFIER', () => '请输入正确的账号ID或手机号'],
  ['INVALID_CREDENTIALS', () => '凭证无效'],
  ['LOGIN_TEMP_BLOCKED', seconds => (seconds > 0 ? `尝试过于频繁，请${seconds}秒后重试` : '尝试过于频繁，请稍后再试')],
])

function failureText(error: unknown): string {
  const { code, data } = fieldsOf(error)
  return FAILURES.get(code)?.(Number(fieldsOf(data).retryAfter)) ?? errorText(error, '登录失败，请重试')
}
