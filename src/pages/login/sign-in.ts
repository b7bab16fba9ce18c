import { computed, ref } from 'vue'

import { navigateBack, onLoad, openPages, redirectTo, switchTab } from '@/phone'
import { completeLogin } from '@/utils/account-switch'
import { hideAppLoading, showAppToast } from '@/utils/app-feedback'
import type { LoginSessionGrant } from '@/utils/auth-session'
import { usePageTimers } from '@/utils/page-timers'
import { safeDecode, withQuery } from '@/utils/paths'

/** What both ways to sign in share: who asked for the sign-in, and where it leads. */
export function useSignIn(method: { loginMethod: 'sms' | 'password'; loginHint: string; pages: number }) {
  const timers = usePageTimers()
  const asked = ref({ returnMode: '', targetUserId: '', accountHint: '' })
  const forAccountSwitch = computed(() => asked.value.returnMode === 'account-switch')

  onLoad(query => {
    const { returnMode, targetUserId, accountHint } = query
    asked.value = {
      returnMode: safeDecode(returnMode).trim(),
      targetUserId: safeDecode(targetUserId).trim(),
      accountHint: safeDecode(accountHint).trim(),
    }
  })

  /** Signs in with the backend's answer, says so and leaves a little later. */
  async function finishSignIn(grant: LoginSessionGrant) {
    const { loginMethod, loginHint } = method
    await completeLogin(grant, { loginMethod, loginHint, returnMode: asked.value.returnMode })
    void hideAppLoading()
    void showAppToast({ title: '登录成功', type: 'success', icon: 'success' })
    timers.after(600, leave)
  }

  function leave() {
    const pages = forAccountSwitch.value ? 1 : method.pages
    if (forAccountSwitch.value || openPages().length > pages) return navigateBack(pages)
    return switchTab('/pages/index/index')
  }

  /** Puts the other way to sign in, asked for by the same account, in the place of this page. */
  function replaceBy(page: string) {
    const { returnMode, targetUserId, accountHint } = asked.value
    return redirectTo(
      withQuery(page, {
        returnMode: returnMode || undefined,
        targetUserId: targetUserId || undefined,
        accountHint: accountHint || undefined,
      }),
    )
  }

  return { asked, forAccountSwitch, finishSignIn, replaceBy }
}
