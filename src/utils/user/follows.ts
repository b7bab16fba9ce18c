import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { apiPath } from '@/utils/paths'

import { tellRelation } from './relation'

/** How many follow a user and whom the user follows, as the viewer sees it. */
export interface FollowStats {
  followers_count?: number
  following_count?: number
  is_followed_by_viewer?: boolean
  is_viewer_followed_by_target?: boolean
}

export async function followUser(id: number) {
  await apiClient.post(apiPath`/user/follows/${id}`)
  countFollowing(1)
  tellRelation(id, { is_followed: true })
}

export async function unfollowUser(id: number) {
  await apiClient.del(apiPath`/user/follows/${id}`)
  countFollowing(-1)
  tellRelation(id, { is_followed: false })
}

/** The signed-in user's own count, which other pages show; one that isn't known can't be counted on. */
function countFollowing(change: number) {
  const auth = useAuthStore()
  const count = auth.userInfo?.following_count
  if (count !== undefined) auth.updateUserInfo({ following_count: Math.max(0, Number(count) + change) })
}
