import { log, navigateTo, redirectTo, reLaunch, topPage } from '@/phone'
import { useAuthStore } from '@/stores/auth'

import { turnSession } from './session'

export const ACCOUNT_BLOCKED_PAGE = '/pages/account/blocked'
export const USER_DISABLED = 'USER_DISABLED'
export const ACCOUNT_BLOCKED_MESSAGE_PATTERN = /账[号户]已被(?:禁用|封禁)/

let redirecting = false

/** Shows the page of a closed account; from a sign-in there is no session to end. */
export async function redirectToBlockedPage({ reset = true } = {}) {
  if (redirecting || `/${topPage()?.route}` === ACCOUNT_BLOCKED_PAGE) return
  redirecting = true
  if (reset) {
    turnSession()
    try {
      useAuthStore().logout()
    } catch (error) {
      log.warn('清理登录态失败', error)
    }
  }
  await (reset ? reLaunch : redirectTo)(ACCOUNT_BLOCKED_PAGE).catch(() => navigateTo(ACCOUNT_BLOCKED_PAGE).catch(() => {}))
  setTimeout(() => (redirecting = false), 500)
}
