import { navigateTo, onShow, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import { goBack } from './leave'

/**
 * For a page that shows only what belongs to its user: `requireSignIn(reload)` in place of `onShow(reload)`, or with
 * `once` for a form that loads a single time for each user. A guest is led to the sign-in, and leaves this page too
 * when coming back from there as a guest.
 */
export function requireSignIn(run: () => unknown = () => {}, { once = false } = {}) {
  let seen = false
  let ranFor: unknown

  function enter() {
    const again = seen
    seen = true
    const user = useAuthStore().userInfo
    if (!user) return void (again ? goBack() : navigateTo('/pages/login/index'))
    if (once && ranFor === user.id) return
    ranFor = user.id
    run()
  }

  onShow(enter)
  // A component of the page is set up when the page shows already.
  if (usePage().shown) enter()
}
