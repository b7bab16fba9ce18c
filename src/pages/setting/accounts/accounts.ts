import { computed, ref, shallowRef } from 'vue'

import { log, navigateTo, now, onShow, reLaunch } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { clearSession, getAccessToken, sessionRequest } from '@/utils/api/session'
import { latestRun } from '@/utils/latest'
import { errorText } from '@/utils/errors'
import { onAppEvent } from '@/utils/page/events'
import { useSubmit } from '@/utils/page/submit'
import {
  buildStoredAccountRecord,
  findStoredAccount,
  forgetRememberedAccount,
  isAccountSwitchSupported,
  listRememberedAccounts,
  markStoredAccountNeedsReauth,
  switchToRememberedAccount,
  type RememberedAccountRow,
} from '@/utils/user/account-switch'
import { maskPhone } from '@/utils/user/phone'

import { buildAccountSwitchUrl } from './sign-in-url'

const idOf = (user: { id?: unknown } | null) => String(user?.id ?? '').trim()

/** The accounts that have signed in on this phone: switching, a new sign-in, removing, signing out. */
export function useAccounts() {
  const auth = useAuthStore()
  const supported = isAccountSwitchSupported()
  const sheetOpen = ref(false)
  const accounts = shallowRef<RememberedAccountRow[]>([])
  const loading = ref(false)
  const loads = latestRun()
  let reopen = false

  const userId = computed(() => idOf(auth.userInfo))
  const others = computed(() => accounts.value.filter(account => account.userId !== userId.value))
  const current = computed(() => {
    const user = auth.userInfo
    if (!user || !userId.value) return undefined
    const known = accounts.value.find(account => account.userId === userId.value)
    return {
      nickname: known?.nickname || user.nickname || '当前账号',
      avatar: known?.avatar || user.avatar,
      subtitle: known?.subtitle || maskPhone(user.phone) || `账号 ID：${userId.value}`,
      secondaryText: known ? known.secondaryText : '当前使用',
    }
  })

  async function load({ quiet = false } = {}) {
    if (!supported) return
    const isLatest = loads.begin()
    loading.value = !quiet
    let found: RememberedAccountRow[] = []
    try {
      found = await listRememberedAccounts()
    } catch (error) {
      log.warn('refreshRememberedAccounts failed', error)
    }
    if (!isLatest()) return
    accounts.value = found
    loading.value = false
  }

  onShow(() => {
    void load()
    sheetOpen.value ||= reopen
    reopen = false
  })
  onAppEvent('account-switch:updated', () => load({ quiet: true }))
  onAppEvent('account-switch:login-complete', () => {
    reopen = true
    void load({ quiet: true })
  })

  function signInAgain(account?: RememberedAccountRow) {
    sheetOpen.value = false
    void navigateTo(buildAccountSwitchUrl(account, account?.loginMethod === 'password'))
  }

  const { run: switchTo, isBusy: isSwitching } = useSubmit((account: RememberedAccountRow) => switchToRememberedAccount(account.userId), {
    loading: '切换中...',
    failed: error => errorText(error, '切换失败，请重试', ['message']),
    follow({ requiresReLogin }, account) {
      if (requiresReLogin) signInAgain(account)
    },
  })

  const { run: remove } = useSubmit((account: RememberedAccountRow) => forgetRememberedAccount(account.userId), {
    ask: () => ({ title: '移除账号', content: '移除后，该账号需要重新登录才能再次使用，确定继续吗？' }),
    failed: error => errorText(error, '移除失败，请重试', ['message']),
    follow: () => load({ quiet: true }),
  })

  /** Past the client: to somebody who signs out, a session that has ended already is no news. */
  async function tellBackend() {
    const token = await getAccessToken({ suppressLogout: true })
    if (token) await sessionRequest({ url: '/user/logout', headers: { Authorization: `Bearer ${token}` } })
  }

  async function signOutHere(id: string) {
    await tellBackend().catch((error: unknown) => log.warn('退出登录接口调用失败', error))
    const mine = userId.value === id
    if (supported && id) await keepForNewSignIn(id)
    // Whoever has switched to another account meanwhile stays signed in there.
    if (!mine) return
    await clearSession()
    await reLaunch('/pages/index/index')
  }

  async function keepForNewSignIn(id: string) {
    const existingRecord = findStoredAccount(id)
    const user = userId.value === id ? auth.userInfo : null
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

  const { run: signOut, busy: signingOut } = useSubmit(() => signOutHere(userId.value), {
    ask: () => ({ title: '提示', content: '确定要退出登录吗？' }),
  })

  return {
    supported,
    userId,
    sheetOpen,
    loading,
    current,
    others,
    isSwitching,
    signInAgain,
    switchTo,
    remove,
    signOut,
    signingOut,
    async openSheet() {
      await load()
      sheetOpen.value = true
    },
  }
}
