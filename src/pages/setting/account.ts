import { onLoad } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { showAppToast } from '@/utils/device/feedback'
import { requireSignIn } from '@/utils/page/sign-in'

/** A page about the account itself: a guest is told why the sign-in opens. */
export function requireAccount() {
  onLoad(() => {
    if (!useAuthStore().userInfo) void showAppToast({ title: '请先登录', type: 'warning' })
  })
  requireSignIn()
}
