import { navigateTo, onShow } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import { ensureSessionRestored } from './auth-session'
import { goBack } from './leave'

/**
 * For a page that makes no sense signed out: `whenSignedIn` runs at every show. A guest is sent to the login page
 * once; who comes back still signed out leaves the page instead of being asked for ever.
 */
export function requireSignIn(whenSignedIn: () => unknown, fallback?: string) {
  let asked = false

  onShow(async () => {
    await ensureSessionRestored()
    if (useAuthStore().userInfo) {
      asked = false
      return whenSignedIn()
    }
    if (asked) return goBack(fallback)
    asked = true
    return navigateTo('/pages/login/index')
  })
}
