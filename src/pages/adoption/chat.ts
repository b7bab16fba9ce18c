import { openPrivateChatWithUser } from '@/utils/chat/open-chat'

import type { AdoptionPost } from './post'

/** A chat about one animal. */
export function openAdoptionChat(userId: number | undefined, post?: AdoptionPost) {
  if (userId) void openPrivateChatWithUser(userId, { adoption_post_id: post?.id })
}
