import { WEB_BASE_URL } from '@/config/settings'
import { validateHttpUrl, type UrlCheckResult } from '@/utils/web-url'

let handedOver = ''

/** The page of the identity check that the user goes on to; it can be on any host. */
export function handOver(url: string) {
  handedOver = url
}

/**
 * Links from outside can open the web view of the identity check, where people show their card and face: it takes only
 * pages of the service's own site, and the one that was handed over.
 */
export function checkAddress(url: string): UrlCheckResult {
  const check = validateHttpUrl(url)
  if (!check.ok || check.url === handedOver || new URL(check.url).origin === new URL(WEB_BASE_URL).origin) return check
  return { ok: false, reason: 'host', message: '请返回上一页重新发起认证' }
}
