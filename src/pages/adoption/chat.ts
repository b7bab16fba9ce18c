import { navigateTo } from '@/phone'
import { mayAct } from '@/utils/page/sign-in'
import { withQuery } from '@/utils/paths'

import type { AdoptionPost } from './post'

/** A chat about one animal. */
export function openAdoptionChat(userId: number | undefined, post?: AdoptionPost) {
  if (userId && mayAct()) void navigateTo(withQuery('/pages/im/chat', { user_id: userId, adoption_post_id: post?.id }))
}
