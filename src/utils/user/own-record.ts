import { useAuthStore, type UserInfo } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'

const TRIES = 2

/** Reads the signed-in user's record anew. What was changed while it was on its way is newer: then it is read once more. */
export async function refreshUserInfo(): Promise<UserInfo | undefined> {
  const auth = useAuthStore()
  let user: UserInfo | undefined
  for (let tries = 0; tries < TRIES; tries += 1) {
    const before = auth.userInfo
    user = await apiClient.get<UserInfo | undefined>('/user/info')
    if (auth.userInfo === before) break
  }
  if (!user || !Object.keys(user).length) return undefined
  auth.setUserInfo(user)
  return user
}
