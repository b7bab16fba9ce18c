import { apiClient } from '@/utils/api/client'
import { apiPath } from '@/utils/paths'
import { switchTo } from '@/utils/switch-to'

import type { AdoptionFollowupContext } from './followup'
import type { AdoptionConfig, AdoptionPost } from './post'

type Id = number | string

export const fetchAdoptionConfig = () => apiClient.get<AdoptionConfig>('/adoption/config')

export const fetchAdoptionPost = async (id: Id) => (await apiClient.get<{ post?: AdoptionPost }>(apiPath`/adoption/posts/${id}`)).post

/** An adopted post is kept as an archive, and then the answer says since when. */
export const deleteAdoptionPost = (id: Id) =>
  apiClient.del<{ soft_deleted?: boolean; deleted_at?: string } | undefined>(apiPath`/adoption/posts/${id}`, {}, true)

const toggleAdoptionFavorite = (id: Id) =>
  apiClient.post<{ favorited?: boolean } | undefined>(apiPath`/adoption/posts/${id}/favorite`, {}, true)

export const saveAdoptionPost = (id: Id, wanted: boolean) =>
  switchTo(
    wanted,
    () => toggleAdoptionFavorite(id),
    answer => answer?.favorited,
  )

export const fetchIntentionFollowups = (intentionId: Id) =>
  apiClient.get<AdoptionFollowupContext>(apiPath`/adoption/intentions/${intentionId}/followups`, {}, true)

/** Giver or adopter say that the animal has moved. */
export const confirmAdoptionIntention = (intentionId: Id) => apiClient.put(apiPath`/adoption/intentions/${intentionId}/confirm`, {}, true)
