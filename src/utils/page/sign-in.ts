import { navigateTo, onShow, topPage, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { showAppToast } from '@/utils/device/feedback'

import { onAppEvent } from './events'
import { goBack } from './leave'

const SIGN_IN_PAGES = new Set(['pages/login/index', 'pages/login/account'])

export const isSignInPage = (route: string | undefined) => SIGN_IN_PAGES.has(route ?? '')

export const openSignIn = () => navigateTo('/pages/login/index')

interface Options {
  once?: boolean
  /** What happens to a guest who opens the page, in place of the sign-in alone. */
  onGuest?(): unknown
}

/**
 * For a page that shows only what belongs to its user: `requireSignIn(reload)` in place of `onShow(reload)`, or with
 * `once` for a form that loads a single time for each sign-in. A guest is led to the sign-in, and leaves this page too
 * when coming back from there as a guest.
 */
export function requireSignIn(run: () => unknown = () => {}, { once = false, onGuest = openSignIn }: Options = {}) {
  const page = usePage()
  let seen = false
  let ran = false

  function enter() {
    const again = seen
    seen = true
    if (!useAuthStore().userInfo) return void (again ? goBack() : onGuest())
    if (once && ran) return
    ran = true
    run()
  }

  onAppEvent('auth:logged-out', () => (ran = false))
  onShow(enter)
  // A component of the page is set up when the page shows already.
  if (page.shown) enter()
}

/** For a page that guests read too: what it shows of its viewer comes anew when somebody has signed in meanwhile, or out. */
export function onNewViewer(reload: () => unknown) {
  const viewer = () => useAuthStore().userInfo?.id
  let shownTo = viewer()
  onShow(() => {
    if (viewer() === shownTo) return
    shownTo = viewer()
    reload()
  })
}

let leading = false

/** Leads to the sign-in a moment later, unless the guest has signed in or gone elsewhere by then. */
function leadToSignIn(after: number) {
  if (leading) return
  leading = true
  const page = topPage()
  setTimeout(() => {
    leading = false
    if (!useAuthStore().userInfo && topPage() === page) void openSignIn()
  }, after)
}

/** True for a signed-in user; a guest hears `why`, has `after` ms to read it, and is led to the sign-in. */
export function mayAct(why = '', after = 0): boolean {
  if (useAuthStore().userInfo) return true
  if (why) void showAppToast({ title: why, type: 'warning' })
  if (after) leadToSignIn(after)
  else void openSignIn()
  return false
}
