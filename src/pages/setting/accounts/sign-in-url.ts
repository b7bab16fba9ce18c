import { withQuery } from '@/utils/paths'
import type { RememberedAccountRow } from '@/utils/user/account-switch'

/** The sign-in that comes back to the list of accounts. */
export function buildAccountSwitchUrl(account?: RememberedAccountRow, withPassword = false): string {
  const userId = account?.userId?.trim() || undefined
  return withQuery(withPassword ? '/pages/login/account' : '/pages/login/index', {
    returnMode: 'account-switch',
    targetUserId: userId,
    accountHint: account?.subtitle?.trim() || account?.nickname?.trim() || undefined,
    identifier: withPassword ? userId : undefined,
  })
}
