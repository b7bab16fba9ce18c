import { watch } from 'vue'

import { navigateTo, onShow, topPage, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { showAppToast } from '@/utils/device/feedback'

import { onAppEvent } from './events'
import { goBack } from './leave'

const SIGN_IN_PAGES = new Set(['pages/login/index', 'pages/login/account'])

export const isSignInPage = (route: string | undefined) => SIGN_IN_PAGES.has(route ?? '')

export const isOnLoginPage = () => isSignInPage(topPage()?.route)

export const openSignIn = () => navigateTo('/pages/login/index')

interface Options {
  once?: boolean
  /** What happens to a guest who opens the page, in place of the sign-in alone. */
  onGuest?(): unknown
}

/** A guest is asked to sign in once, not again by the pages below that open anew after a reload. */
let askedGuest = false
/** The sign-in is open, whichever page has led there. */
export const noteAsked = () => void (askedGuest = true)

/**
 * For a page that shows only what belongs to its user: `requireSignIn(reload)` in place of `onShow(reload)`, or with
 * `once` for a form that loads a single time for each sign-in. A guest is led to the sign-in, and leaves this page too
 * when coming back from there as a guest. Only a form that its user has had open stays, with all that was entered.
 */
export function requireSignIn(run: () => unknown = () => {}, { once = false, onGuest = openSignIn }: Options = {}) {
  const page = usePage()
  let seen = page.reopened && askedGuest
  let stays = false
  let ran = false

  function enter() {
    const again = seen
    seen = true
    if (!useAuthStore().userInfo) {
      if (!again) onGuest()
      else if (!stays) void goBack()
      return
    }
    askedGuest = false
    stays = page.flags.form === true
    if (once && ran) return
    ran = true
    run()
  }

  onAppEvent('auth:logged-out', () => (ran = false))
  onShow(enter)
  // A component of the page is set up when the page shows already.
  if (page.shown) enter()
}

/** For a page that guests read too: what it shows of its viewer comes anew as soon as it shows to somebody else. */
export function onNewViewer(reload: () => unknown) {
  const page = usePage()
  let shownTo = useAuthStore().userInfo?.id
  watch(
    () => (page.shown ? useAuthStore().userInfo?.id : shownTo),
    viewer => {
      shownTo = viewer
      reload()
    },
  )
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

let promptingLogin = false

/** The session is over for good: says so, once for all who find out, and leads to the sign-in. */
export function promptLoginExpired() {
  if (promptingLogin) return
  promptingLogin = true
  const release = () => setTimeout(() => (promptingLogin = false), 500)
  if (isOnLoginPage()) return void release()
  void showAppToast({ title: '登录已失效，请重新登录', type: 'error', icon: 'none' })
  setTimeout(() => {
    if (!isOnLoginPage() && !useAuthStore().userInfo) void openSignIn()
    release()
  }, 1500)
}

/** True for a signed-in user; a guest hears `why`, has `after` ms to read it, and is led to the sign-in. */
export function mayAct(why = '', after = 0): boolean {
  if (useAuthStore().userInfo) return true
  if (why) void showAppToast({ title: why, type: 'warning' })
  if (after) leadToSignIn(after)
  else void openSignIn()
  return false
}
