import type { PollPayload } from './poll'

/** What a new or changed post sends. */
export interface CommunityPostPayload {
  title: string
  content: string
  images: string[]
  pet_id: number | null
  visibility: 'public' | 'private'
  topics?: { name: string }[]
  album_photo_ids: number[]
  community_id?: number | null
  /** Only with a new post. */
  poll?: PollPayload
  /** Whether its photos join the pet album. */
  sync_to_album?: boolean
}
