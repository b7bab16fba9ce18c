import { formatAddress, navigateTo, onShow, redirectTo, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import { onAppEvent } from './events'
import { goBack } from './leave'

interface Options {
  once?: boolean
  /** What happens to a guest who opens the page, in place of the sign-in alone. */
  onGuest?(): unknown
}

const openSignIn = () => navigateTo('/pages/login/index')

/**
 * For a page that shows only what belongs to its user: `requireSignIn(reload)` in place of `onShow(reload)`, or with
 * `once` for a form that loads a single time for each sign-in. A guest is led to the sign-in, and leaves this page too
 * when coming back from there as a guest; somebody else who signs in there finds the page as if just opened.
 */
export function requireSignIn(run: () => unknown = () => {}, { once = false, onGuest = openSignIn }: Options = {}) {
  const page = usePage()
  let seen = false
  let ranFor: unknown
  let signedOut = false

  function enter() {
    const again = seen
    seen = true
    const user = useAuthStore().userInfo
    if (!user) return void (again ? goBack() : onGuest())
    if (ranFor !== undefined && ranFor !== user.id) return void redirectTo(formatAddress(page.route, page.query))
    if (once && ranFor === user.id && !signedOut) return
    ranFor = user.id
    signedOut = false
    run()
  }

  onAppEvent('auth:logged-out', () => (signedOut = true))
  onShow(enter)
  // A component of the page is set up when the page shows already.
  if (page.shown) enter()
}

/** True for a signed-in user; a guest is led to the sign-in. */
export function mayAct(): boolean {
  const signedIn = Boolean(useAuthStore().userInfo)
  if (!signedIn) void openSignIn()
  return signedIn
}
