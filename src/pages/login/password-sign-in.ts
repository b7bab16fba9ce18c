import { ref } from 'vue'

import { apiClient } from '@/utils/api/client'
import type { LoginSessionGrant } from '@/utils/api/session'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { fieldsOf } from '@/utils/record'
import { seenText } from '@/utils/text'

import type { useSignIn } from './sign-in'

export function usePasswordSignIn(useSending: ReturnType<typeof useSignIn>['useSending']) {
  const identifier = ref('')
  const password = ref('')

  const { run } = useSending({
    send: () =>
      apiClient.post<LoginSessionGrant>('/user/login/password', { identifier: seenText(identifier.value), password: password.value }),
    loading: { title: '登录中...' },
    failed: failureText,
    logged: 'the sign-in by password failed',
  })

  function signIn() {
    if (identifier.value.trim() && password.value.trim()) void run()
    else void showAppToast({ title: '请输入账号ID或手机号和密码', type: 'warning' })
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
