import { apiClient } from '@/utils/api/client'
import { apiPath } from '@/utils/paths'

import { tellRelation } from './relation'

/** Somebody whom the signed-in user has blocked. */
export interface BlockedUser {
  id: number
  nickname?: string
  avatar?: string
  blocked_at?: string
}

/** It ends the follow too. */
export async function blockUser(id: number | string) {
  await apiClient.post(apiPath`/user/blocks/${id}`)
  tellRelation(id, { is_blocked: true, is_followed: false })
}

export async function unblockUser(id: number | string) {
  await apiClient.del(apiPath`/user/blocks/${id}`)
  tellRelation(id, { is_blocked: false })
}
