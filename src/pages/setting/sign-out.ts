import { log, now, reLaunch } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { clearSession, getAccessToken, sessionRequest } from '@/utils/api/session'
import { useSubmit } from '@/utils/page/submit'
import {
  buildStoredAccountRecord,
  findStoredAccount,
  isAccountSwitchSupported,
  markStoredAccountNeedsReauth,
} from '@/utils/user/account-switch'

/** Past the client: to somebody who signs out, a session that has ended already is no news. */
async function tellBackend() {
  const token = await getAccessToken({ suppressLogout: true })
  if (token) await sessionRequest({ url: '/user/logout', headers: { Authorization: `Bearer ${token}` } })
}

async function signOutHere(id: string) {
  await tellBackend().catch((error: unknown) => log.warn('退出登录接口调用失败', error))
  const mine = useAuthStore().userId === id
  if (isAccountSwitchSupported() && id) await keepForNewSignIn(id)
  // Whoever has switched to another account meanwhile stays signed in there.
  if (!mine) return
  await clearSession()
  await reLaunch('/pages/index/index')
}

async function keepForNewSignIn(id: string) {
  const existingRecord = findStoredAccount(id)
  const user = useAuthStore().userId === id ? useAuthStore().userInfo : null
  if (!user && !existingRecord) return
  const record = buildStoredAccountRecord({
    user: user ?? { id, ...existingRecord },
    status: 'reauth',
    loginMethod: existingRecord?.loginMethod,
    loginHint: '已退出登录，需要重新登录',
    existingRecord,
  })
  await markStoredAccountNeedsReauth(id, { ...record, lastUsedAt: new Date(now()).toISOString() })
}

/** Ends the session; on a phone that remembers accounts this one stays in its list. */
export const useSignOut = () =>
  useSubmit(() => signOutHere(useAuthStore().userId), { ask: () => ({ title: '提示', content: '确定要退出登录吗？' }) })
