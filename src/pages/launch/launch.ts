import { ref } from 'vue'

import { openSystemPermissionPage } from '@/native/permissions'
import { log, movesDone, onShow, onUnload, preloadPage, preloadPictures, reLaunch, switchTab } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { consumePendingShareTarget, openShareTarget } from '@/utils/community/share-launch'
import { showAppToast } from '@/utils/device/feedback'
import { latestRun } from '@/utils/latest'
import { syncDailyCheckIn } from '@/utils/user/check-in'

const HOME_PAGE_PATH = '/pages/index/index'
const LAUNCH_PROBE_TIMEOUT_MS = 8000

export const OFFLINE_PICTURE = '/static/icons/network-unavailable.svg'
// Without a network it couldn't be fetched any more.
preloadPictures(OFFLINE_PICTURE)

/** What the page shows after a probe that failed, by what started it. */
const AFTER_FAILURE = { initial: 'retry', retry: 'offline' } as const
type LaunchMode = keyof typeof AFTER_FAILURE
/** "default" as long as a probe runs. */
type LaunchStatus = 'default' | (typeof AFTER_FAILURE)[LaunchMode]

/** Makes sure that the backend answers, then hands over to the home tab. */
export function useLaunch() {
  const status = ref<LaunchStatus>('default')
  let started = false
  const attempts = latestRun()
  let timeout: ReturnType<typeof setTimeout> | undefined
  let returnedFromSettings = false

  preloadPage(HOME_PAGE_PATH)
  onShow(() => {
    if (returnedFromSettings) void startLaunchAttempt('retry')
    else if (!started) void startLaunchAttempt('initial')
  })
  onUnload(endAttempt)

  function endAttempt() {
    clearTimeout(timeout)
    attempts.cancel()
  }

  /** An answer after the time-out still counts, until a newer probe has started. */
  async function startLaunchAttempt(mode: LaunchMode) {
    endAttempt()
    started = true
    const isLatest = attempts.begin()
    const fail = () => (status.value = AFTER_FAILURE[mode])
    status.value = 'default'
    returnedFromSettings = false
    timeout = setTimeout(fail, LAUNCH_PROBE_TIMEOUT_MS)
    try {
      await apiClient.get('/app/loading')
      // Another page may be taking this one's place, as that of a closed account.
      await movesDone()
      if (!isLatest()) return
      clearTimeout(timeout)
      status.value = 'default'
      syncDailyCheckIn().catch((error: unknown) => log.warn('launch check-in sync failed', error))
      await openHome()
    } catch (error) {
      if (!isLatest()) return
      log.warn('the app could not be entered', error)
      clearTimeout(timeout)
      fail()
    }
  }

  function refreshFromLaunch() {
    import('@/utils/app-update/check')
      .then(({ checkAppUpdate }) => checkAppUpdate({ forceRefresh: true }))
      .catch((error: unknown) => log.warn('launch refresh update check failed', error))
    void startLaunchAttempt('retry')
  }

  function openSystemSettingsFromLaunch() {
    returnedFromSettings = true
    try {
      openSystemPermissionPage([])
    } catch (error) {
      returnedFromSettings = false
      log.warn('launch open system settings failed', error)
      void showAppToast({ title: '请前往系统设置检查网络', type: 'warning' })
    }
  }

  return { status, refreshFromLaunch, openSystemSettingsFromLaunch }
}

/**
 * A shared page opens above home, so that going back leads there. It is looked for only once home stands: until then
 * a link may still be on its way.
 */
async function openHome() {
  const rest = await switchTab(HOME_PAGE_PATH).then(
    () => 80,
    () => reLaunch(HOME_PAGE_PATH).then(() => 120),
  )
  const target = consumePendingShareTarget()
  if (target) setTimeout(() => void openShareTarget(target), rest)
}
