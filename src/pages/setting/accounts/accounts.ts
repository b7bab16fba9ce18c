import { computed, ref, shallowRef } from 'vue'

import { log, navigateTo, onShow } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { latestRun } from '@/utils/latest'
import { errorText } from '@/utils/errors'
import { onAppEvent } from '@/utils/page/events'
import { useSubmit } from '@/utils/page/submit'
import {
  forgetRememberedAccount,
  isAccountSwitchSupported,
  listRememberedAccounts,
  switchToRememberedAccount,
  type RememberedAccountRow,
} from '@/utils/user/account-switch'
import { maskPhone } from '@/utils/user/phone'

import { buildAccountSwitchUrl } from './sign-in-url'

/** The accounts that have signed in on this phone: switching, a new sign-in, removing. */
export function useAccounts() {
  const auth = useAuthStore()
  const supported = isAccountSwitchSupported()
  const sheetOpen = ref(false)
  const accounts = shallowRef<RememberedAccountRow[]>([])
  const loading = ref(false)
  const loads = latestRun()
  let reopen = false

  const others = computed(() => accounts.value.filter(account => account.userId !== auth.userId))
  const current = computed(() => {
    const user = auth.userInfo
    if (!user || !auth.userId) return undefined
    const known = accounts.value.find(account => account.userId === auth.userId)
    return {
      nickname: known?.nickname || user.nickname || '当前账号',
      avatar: known?.avatar || user.avatar,
      subtitle: known?.subtitle || maskPhone(user.phone) || `账号 ID：${auth.userId}`,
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

  return {
    sheetOpen,
    loading,
    current,
    others,
    isSwitching,
    signInAgain,
    switchTo,
    remove,
    async openSheet() {
      await load()
      sheetOpen.value = true
    },
  }
}
