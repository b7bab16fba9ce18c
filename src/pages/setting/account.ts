import { navigateTo, reLaunch } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'
import { requireSignIn } from '@/utils/page/sign-in'

/** A page about the account itself: a guest is told why the sign-in opens. */
export function requireAccount(run?: () => unknown) {
  requireSignIn(run, {
    onGuest() {
      void showAppToast({ title: '请先登录', type: 'warning' })
      void navigateTo('/pages/login/index')
    },
  })
}

/** Once the session has ended here, no page of it may stay: not even when the user has gone on meanwhile. */
export const startOver = (url: string, after: number) => void setTimeout(() => reLaunch(url), after)
