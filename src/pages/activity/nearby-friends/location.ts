import { ref, shallowRef } from 'vue'

import { log, onShow, onUnload, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { currentSession, ensureSessionRestored } from '@/utils/api/session'
import { showAppToast, type ModalOptions, type ToastOptions } from '@/utils/device/feedback'
import { checkLocationPermission, ensureLocationPermission, LOCATION_PERMISSION_STATUS } from '@/utils/device/location-permission'
import { askUser } from '@/utils/device/permission-dialogs'
import { latestRun } from '@/utils/latest'
import { onAppEvent } from '@/utils/page/events'
import { mayAct } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'

import { looksDone } from './friends'
import { hasStoredLocation, nearbyLocationMemory, persistLocation, removeStoredLocation } from './kept-position'
import { useLocationOverlay } from './location-overlay'
import { getCurrentLocation, isSystemLocationDisabled, type NearbyLocation } from './position'

/** Why a position is taken. The less the user asked for it, the less they hear of a failure. */
type Occasion = 'tap' | 'pull' | 'opening'

const CONSENT: ModalOptions = {
  title: '允许「Pawlyra」使用您的位置吗？',
  content: '用于发现附近的宠友，仅在使用 App 时获取大致位置',
  cancelText: '不允许',
  confirmText: '允许',
}
const CLEARING: ModalOptions = {
  title: '清除位置信息？',
  content: '清除后将停止展示附近宠友，需要重新授权位置才能再次查看',
  confirmText: '清除',
  confirmColor: '#FF383C',
  danger: true,
}

/** Settles once the backend has heard that it shall forget the position: a new one told before that would be forgotten too. */
let forgotten: Promise<unknown> = Promise.resolve()

/** The position that the page shows people around, from the first question to its removal. */
export function useNearbyLocation(showFriends: () => Promise<unknown>) {
  const auth = useAuthStore()
  const page = usePage()
  const { showLocationLoading, hideLocationLoading } = useLocationOverlay()
  const attempts = latestRun()

  const authReady = ref(false)
  const location = shallowRef<NearbyLocation>()
  const locating = ref(false)
  let asking = false

  const tell = (toast: ToastOptions) => void (page.shown && showAppToast({ icon: 'none', ...toast }))

  /** A position that is still on its way counts for nothing. */
  function stopLocating() {
    attempts.cancel()
    hideLocationLoading({ immediate: true })
    locating.value = false
  }

  /** Back to where a position is asked for. */
  function leaveView() {
    stopLocating()
    location.value = undefined
    nearbyLocationMemory.location = undefined
  }

  function startAnew() {
    leaveView()
    nearbyLocationMemory.initialRefreshAttempted = false
  }

  async function startAuthorizedView(position: NearbyLocation) {
    hideLocationLoading({ immediate: true })
    location.value = position
    await forgotten
    if (location.value === position) await showFriends()
  }

  async function locate(occasion: Occasion, openSettingsOnDenied = false) {
    const isLatest = attempts.begin()
    locating.value = occasion === 'tap'
    const position = await acquireCurrentLocation(isLatest, occasion, openSettingsOnDenied)
    if (!isLatest()) return
    if (position) {
      persistLocation(position)
      await startAuthorizedView(position)
      if (!isLatest()) return
      if (occasion === 'tap') tell({ title: `已定位到${position.name}附近`, type: 'success', icon: 'success', duration: 2200 })
    } else if (occasion !== 'tap') {
      leaveView()
    }
    locating.value = false
  }

  async function acquireCurrentLocation(isLatest: () => boolean, occasion: Occasion, openSettingsOnDenied: boolean) {
    const permission = await ensureLocationPermission({ prompt: false, openSettingsOnDenied })
    if (!isLatest()) return undefined
    if (!permission.granted) {
      if (occasion === 'tap' && !permission.settingsPrompted) tell({ title: '定位权限未开启，请稍后再试', type: 'error' })
      return undefined
    }
    showLocationLoading()
    try {
      return await getCurrentLocation()
    } catch (error) {
      log.warn('the position could not be read', error)
      const title = isSystemLocationDisabled() ? '请先开启手机定位服务' : '暂时无法获取位置，请稍后重试'
      if (isLatest() && occasion !== 'opening') tell({ title, type: 'error' })
      return undefined
    } finally {
      if (isLatest()) hideLocationLoading()
    }
  }

  async function askLocation() {
    if (locating.value) return
    if (!mayAct('请先登录后再查看附近宠友', 500)) return
    const { status } = await checkLocationPermission()
    const allowed = status !== LOCATION_PERMISSION_STATUS.UNDETERMINED || (await askOnce(CONSENT))
    if (allowed) await locate('tap', status === LOCATION_PERMISSION_STATUS.DENIED)
    else if (allowed === false) tell({ title: '需要位置权限才能查看附近宠友哦', type: 'error' })
  }

  /** A second tap doesn't ask a second time. */
  async function askOnce(question: ModalOptions): Promise<boolean | undefined> {
    if (asking) return undefined
    asking = true
    const answer = await askUser(question)
    asking = false
    return answer
  }

  /** The position of before serves as long as the app runs; after that a new one is taken once without being asked for. */
  async function resumeView() {
    await ensureSessionRestored()
    authReady.value = true
    if (!auth.isLoggedIn) return startAnew()
    if (location.value) return
    if (nearbyLocationMemory.location) return startAuthorizedView(nearbyLocationMemory.location)
    if (nearbyLocationMemory.initialRefreshAttempted || !hasStoredLocation()) return
    nearbyLocationMemory.initialRefreshAttempted = true
    await locate('opening')
  }

  async function refreshNearbyFriends() {
    if (auth.isLoggedIn && (location.value || hasStoredLocation())) await locate('pull')
  }

  /** No taps meanwhile: every look at the list tells the backend again where the user is. */
  const { run: forgetPosition } = useSubmit(
    async (isWanted: () => boolean) => {
      const clear = () => {
        const cleared = apiClient.del('/community/nearby-friends/location', {}, false, { silentError: true, repeatable: true })
        forgotten = cleared.catch(() => {})
        return cleared
      }
      const looked = looksDone()
      await clear()
      // What was under way may have told it again.
      if ((await looked).length && isWanted()) await clear()
    },
    {
      single: true,
      loading: { title: '清除中...', mask: true, timeoutMs: false },
      failed: '清除失败，请稍后重试',
      logged: 'the backend may still know the position',
    },
  )

  /** True once nobody sees the user here any more. Until then the way to clear the position stays. */
  async function confirmClearLocation(): Promise<boolean> {
    if (!(await askOnce(CLEARING))) return false
    stopLocating()
    // Whoever leaves now and opens the page again must not send the position anew.
    const [kept, session] = [{ ...nearbyLocationMemory }, currentSession()]
    Object.assign(nearbyLocationMemory, { location: undefined, initialRefreshAttempted: true })
    // Somebody else may sign in meanwhile, or the user allow a new position: both keep theirs.
    const isWanted = () => session === currentSession() && !nearbyLocationMemory.location
    const cleared = await forgetPosition(isWanted)
    if (!isWanted()) return false
    if (!cleared) {
      Object.assign(nearbyLocationMemory, kept)
      return false
    }
    startAnew()
    removeStoredLocation()
    tell({ title: '位置信息已清除', type: 'info' })
    return true
  }

  onShow(resumeView)
  onUnload(attempts.cancel)
  onAppEvent('auth:logged-out', startAnew)

  return { authReady, location, locating, askLocation, refreshNearbyFriends, confirmClearLocation }
}
