import { computed, ref } from 'vue'

import { log, phone as device } from '@/phone'
import { apiClient } from '@/utils/api/client'
import type { LoginSessionGrant } from '@/utils/api/session'
import { hideAppLoading, showAppLoading, showAppModal, showAppToast } from '@/utils/device/feedback'
import { readStorage, removeStorage } from '@/utils/device/storage'
import { errorText } from '@/utils/errors'
import { useCountdown } from '@/utils/page/countdown'
import { oncePending } from '@/utils/pending'
import { fieldsOf } from '@/utils/record'

import { MAINLAND_MOBILE_PATTERN } from './phone-number'
import type { useSignIn } from './sign-in'

export const CODE_LENGTH = 6
const DEFAULT_WAIT = 60
const INVITE_CODE = 'invite_code'

interface Options {
  useSending: ReturnType<typeof useSignIn>['useSending']
  /** A code is on its way, and the user can enter it. */
  codeExpected(): void
}

/** A phone number, then the code that was sent to it. */
export function useSmsSignIn({ useSending, codeExpected }: Options) {
  const step = ref<1 | 2>(1)
  const phone = ref('')
  const code = ref('')
  const agreed = ref(false)
  const sending = ref(false)
  const captchaOpen = ref(false)
  const countdown = useCountdown()

  const isPhoneValid = computed(() => MAINLAND_MOBILE_PATTERN.test(phone.value))
  const isCodeReady = computed(() => code.value.length === CODE_LENGTH)

  /** Asks whoever hasn't agreed yet, once however often the button is tapped. */
  async function hasAgreed(): Promise<boolean> {
    if (agreed.value) return true
    const { confirm } = await oncePending('agreement', askForAgreement)
    agreed.value = confirm
    return confirm
  }

  async function requestSmsCode(captchaToken = '') {
    if (sending.value || !isPhoneValid.value) return
    device.keyboard.hide()
    if (!(await hasAgreed()) || sending.value) return
    sending.value = true
    void showAppLoading({ title: '发送中...', mask: true })
    try {
      const answer = await apiClient.post<{ waitInterval?: number } | null>(
        '/user/login/sms/send',
        { phone: phone.value, ...(captchaToken && { captchaToken }) },
        false,
        { silentError: true },
      )
      void hideAppLoading()
      askForCode(Math.floor(Number(answer?.waitInterval)))
      void showAppToast({ title: '验证码已发送', type: 'success' })
    } catch (error) {
      void hideAppLoading()
      handleSendFailure(error)
    } finally {
      sending.value = false
    }
  }

  function handleSendFailure(error: unknown) {
    const { code: reason, data } = fieldsOf(error)
    if (reason === 'CAPTCHA_REQUIRED' || reason === 'CAPTCHA_INVALID') {
      captchaOpen.value = true
      return
    }
    log.error('the sign-in code could not be sent', error)
    const wait = Math.ceil(Number(fieldsOf(data).waitSeconds))
    if (reason === 'SMS_TOO_FREQUENT' && wait > 0) {
      askForCode(wait)
      void showAppToast({ title: errorText(error, '请稍后再试'), icon: 'none' })
    } else {
      void showAppToast({ title: errorText(error, '发送失败，请稍后再试'), type: 'error' })
    }
  }

  function askForCode(wait: number) {
    step.value = 2
    code.value = ''
    countdown.start(wait > 0 ? wait : DEFAULT_WAIT)
    codeExpected()
  }

  const {
    run: verifyCode,
    busy,
    leaving,
  } = useSending({
    async send() {
      const inviteCode = String(readStorage(INVITE_CODE) ?? '')
      const grant = await apiClient.post<LoginSessionGrant>('/user/login/sms/verify', {
        phone: phone.value,
        code: code.value,
        invite_code: inviteCode,
      })
      if (inviteCode) removeStorage(INVITE_CODE)
      return grant
    },
    loading: { title: '登录中...', mask: true },
    failed: error => errorText(error, '登录失败，请重试'),
    logged: 'the sign-in by code failed',
  })
  const verifying = computed(() => busy.value || leaving.value)

  async function submitCode() {
    if (!isCodeReady.value || verifying.value) return
    device.keyboard.hide()
    if (await hasAgreed()) await verifyCode()
  }

  return {
    step,
    phone,
    code,
    agreed,
    sending,
    verifying,
    captchaOpen,
    secondsLeft: countdown.secondsLeft,
    isPhoneValid,
    isCodeReady,
    requestSmsCode,
    submitCode,
  }
}

const askForAgreement = () =>
  showAppModal({
    title: '请确认已阅读',
    content: '登录前请认真阅读并同意《用户服务协议》与《隐私政策》，我们将保护您的账号安全。',
    cancelText: '稍后再说',
    confirmText: '同意并继续',
  })
