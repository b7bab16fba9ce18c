import { apiClient } from '@/utils/api/client'
import { apiPath } from '@/utils/paths'

/** Somebody whom the signed-in user has blocked. */
export interface BlockedUser {
  id: number
  nickname?: string
  avatar?: string
  blocked_at?: string
}

export const blockUser = (id: number | string) => apiClient.post(apiPath`/user/blocks/${id}`)
export const unblockUser = (id: number | string) => apiClient.del(apiPath`/user/blocks/${id}`)
