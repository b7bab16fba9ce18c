import { computed, ref } from 'vue'

import { navigateBack, onLoad, onUnload, openPages, switchTab } from '@/phone'
import type { LoginSessionGrant } from '@/utils/api/session'
import type { LoadingOptions } from '@/utils/device/feedback'
import { isSignInPage, noteAsked } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { safeDecode, withQuery } from '@/utils/paths'
import { completeLogin } from '@/utils/user/account-switch'

interface Way {
  loginMethod: 'sms' | 'password'
  loginHint: string
}

interface SignIn {
  /** Asks the backend with what the form holds. */
  send(): Promise<LoginSessionGrant>
  loading: LoadingOptions
  failed(error: unknown): string
  logged: string
}

/** What both ways to sign in share: who asked for the sign-in, and where it leads. */
export function useSignIn({ loginMethod, loginHint }: Way) {
  noteAsked()
  const asked = ref<{ returnMode?: string; targetUserId?: string; accountHint?: string }>({})
  const forAccountSwitch = computed(() => asked.value.returnMode === 'account-switch')
  const accountHint = computed(() => (forAccountSwitch.value ? asked.value.accountHint : undefined))
  let left = false

  onLoad(query => {
    asked.value = {
      returnMode: given(query.returnMode),
      targetUserId: given(query.targetUserId),
      accountHint: given(query.accountHint),
    }
  })
  onUnload(() => (left = true))

  /** Signs in with the backend's answer, says so and leaves a little later. */
  const useSending = ({ send, ...texts }: SignIn) =>
    useSubmit(async () => completeLogin(await send(), { loginMethod, loginHint, returnMode: asked.value.returnMode }), {
      ...texts,
      done: '登录成功',
      // Whoever has gone from one way to the other meanwhile is signed in all the same.
      follow: () => left && leaveSignIn(),
      leave: leaveSignIn,
    })

  /** The address of the other way to sign in, for whoever was asked for here. */
  const otherWay = (page: string) => withQuery(page, asked.value)

  return { asked, forAccountSwitch, accountHint, useSending, otherWay }
}

/** Both ways can lie on top of each other, in any order. */
function leaveSignIn() {
  const pages = openPages()
  const below = pages.findLastIndex(({ route }) => !isSignInPage(route))
  const count = pages.length - 1 - below
  if (!count) return undefined
  const goHome = () => switchTab('/pages/index/index')
  // After a reload the page below has yet to be fetched, which can fail.
  return below < 0 ? goHome() : navigateBack(count).catch(goHome)
}

const given = (value: string | undefined) => safeDecode(value).trim() || undefined
