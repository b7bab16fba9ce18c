import { navigateTo } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { showAppToast } from '@/utils/device/feedback'
import { usePageTimers } from '@/utils/page/timers'

/** True for a signed-in user; a guest is told why the sign-in opens. */
export function useSignInGate(): () => boolean {
  const timers = usePageTimers()
  return () => {
    if (useAuthStore().userInfo) return true
    void showAppToast({ title: '请先登录', type: 'warning' })
    timers.after(150, () => void navigateTo('/pages/login/index'))
    return false
  }
}
