import { computed, ref } from 'vue'

import { navigateBack, onLoad, openPages, switchTab } from '@/phone'
import type { LoginSessionGrant } from '@/utils/api/session'
import { hideAppLoading, showAppToast } from '@/utils/device/feedback'
import { usePageTimers } from '@/utils/page/timers'
import { safeDecode, withQuery } from '@/utils/paths'
import { completeLogin } from '@/utils/user/account-switch'

/** What both ways to sign in share: who asked for the sign-in, and where it leads. */
export function useSignIn(method: { loginMethod: 'sms' | 'password'; loginHint: string; pages: number }) {
  const timers = usePageTimers()
  const asked = ref<{ returnMode?: string; targetUserId?: string; accountHint?: string }>({})
  const forAccountSwitch = computed(() => asked.value.returnMode === 'account-switch')
  const accountHint = computed(() => (forAccountSwitch.value ? asked.value.accountHint : undefined))

  onLoad(query => {
    asked.value = {
      returnMode: given(query.returnMode),
      targetUserId: given(query.targetUserId),
      accountHint: given(query.accountHint),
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
    return openPages().length > pages ? navigateBack(pages) : switchTab('/pages/index/index')
  }

  /** The address of the other way to sign in, for whoever was asked for here. */
  const otherWay = (page: string) => withQuery(page, asked.value)

  return { asked, forAccountSwitch, accountHint, finishSignIn, otherWay }
}

const given = (value: string | undefined) => safeDecode(value).trim() || undefined
