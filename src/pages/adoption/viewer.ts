import { log } from '@/phone'
import { useAuthStore, type UserInfo } from '@/stores/auth'
import { refreshUserInfo } from '@/utils/user/own-record'

/** Learns anew where the signed-in user is and whether they are verified. A failure leaves what is known. */
export async function refreshViewer(logged = 'refresh user info failed') {
  try {
    await refreshUserInfo()
  } catch (error) {
    log.warn(logged, error)
  }
}

/** For the forms: without these two facts they can't tell what to ask. */
export async function ensureUserInfoLocation() {
  const { userInfo: user } = useAuthStore()
  if (user && (!user.ip_location || user.is_verified === undefined)) await refreshViewer()
}

export const isVerified = (user: UserInfo | null) => Number(user?.is_verified) === 1

/** Refreshes the user when it is needed, and then not again until `forget`; whoever asks meanwhile waits for the same answer. */
export function onceRefreshed(isNeeded: () => boolean) {
  let refreshed: Promise<void> | undefined
  return {
    ensure: () => (refreshed ??= useAuthStore().userInfo && isNeeded() ? refreshViewer('刷新用户定位信息失败') : Promise.resolve()),
    forget: () => (refreshed = undefined),
  }
}
