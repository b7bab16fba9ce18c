import { log, onShow, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { showAppToast } from '@/utils/device/feedback'
import { isPayCancelled, payErrorCode } from '@/utils/mall/pay-errors'
import type { PayMethod } from '@/utils/mall/pay-providers'
import { onBackOnline } from '@/utils/page/events'
import { useSubmit } from '@/utils/page/submit'
import { usePageTimers } from '@/utils/page/timers'
import { trackEvent } from '@/utils/tracker'

import { usePayMethods } from './pay-methods'

interface Options<Answer> {
  /** What is paid, as the usage events name it. */
  biz: string
  pay(method: PayMethod): Promise<unknown>
  /** What a paid purchase still waits for. */
  settle?(method: PayMethod): Promise<Answer>
  textOf(error: unknown): string
  paid(answer?: Answer): unknown
  /**
   * Asks the service quietly how it stands: of a payment whose answer was lost only the service knows. Answers the way
   * on if there is nothing left to pay, and rejects without an answer. It is asked after a failure, and whenever the user
   * or the line comes back.
   */
  wayOn(failure?: unknown): Promise<(() => unknown) | undefined>
  leave(): unknown
  after: number
}

/** One payment at a time: locked from the tap until it has failed, or until the page has left. */
export function usePayment<Answer>({ biz, pay, settle, textOf, paid, wayOn, leave, after }: Options<Answer>) {
  const page = usePage()
  const auth = useAuthStore()
  const timers = usePageTimers()
  const methods = usePayMethods(textOf)
  const told = () => Object.assign(new Error('not paid'), { handled: true })

  async function ensureReady(method: PayMethod) {
    if (await methods.check(method)) return
    void showAppToast({ title: methods.unavailableText(method) || methods.unusable(method), type: 'error' })
    throw told()
  }

  async function tellFailure(error: unknown, method: PayMethod) {
    const cancelled = isPayCancelled(error)
    trackEvent('pay_fail', { biz, method, reason: cancelled ? 'cancel' : payErrorCode(error, 'unknown') })
    if (cancelled) return void showAppToast({ title: '支付已取消', type: 'info' })
    log.error('a payment failed', error)
    const tell = (title: string) => void showAppToast({ title, type: 'warning' })
    const text = textOf(error)
    // Nobody says why it failed: the money may have been taken all the same.
    const isUnclear = text === textOf(undefined)
    if (!isUnclear) tell(text)
    // The phone may have found out that the provider's app is missing.
    await methods.check(method)
    try {
      const goOn = await wayOn(error)
      if (goOn) timers.after(0, () => void take(goOn))
      else if (isUnclear) tell(text)
    } catch (unanswered) {
      log.warn('the service could not say what became of a payment', unanswered)
      if (isUnclear) tell('支付结果确认中，请稍后查看')
    }
  }

  const {
    run: submitPayment,
    busy: payLoading,
    leaving,
  } = useSubmit(
    async () => {
      const method = methods.selectedMethod.value
      await ensureReady(method)
      trackEvent('pay_invoke', { biz, method })
      const payer = auth.userInfo?.id
      try {
        await pay(method)
      } catch (error) {
        // Whose session has ended meanwhile has been told that.
        if (auth.userInfo?.id === payer) await tellFailure(error, method)
        throw told()
      }
      trackEvent('pay_success', { biz, method })
      return settle?.(method)
    },
    // The user may take their time in the provider's app.
    { loading: { title: '处理中...', mask: true, timeoutMs: false }, logged: 'nothing was paid', follow: paid, leave, after },
  )

  let goingOn = false
  const isFree = () => page.shown && auth.userInfo && !payLoading.value && !leaving.value && !goingOn

  async function take(goOn: () => unknown) {
    if (!isFree()) return
    goingOn = true
    try {
      await goOn()
    } finally {
      goingOn = false
    }
  }

  async function lookAgain() {
    if (!isFree()) return
    const goOn = await wayOn().catch((error: unknown) => log.warn('the service could not say how a payment stands', error))
    if (goOn) await take(goOn)
  }
  onShow(() => void lookAgain())
  onBackOnline(() => lookAgain())

  return { methods, submitPayment, payLoading, leaving, lookAgain }
}

const two = (value: number) => String(value).padStart(2, '0')

export const countdownText = (seconds: number) =>
  seconds > 0 ? `支付剩余时间 ${two(Math.floor(seconds / 60))}:${two(seconds % 60)}` : '支付已超时，请返回重新发起'
