import type { Post } from '../community/posts'
import type { User } from '../user/users'

export interface Interaction {
  event: string
  actor: User
  post: Post
  /** What was written, if anything. */
  words?: string
}

/** How somebody is told that another user liked or answered what they wrote. */
export const interactionCard = ({ event, actor, post, words }: Interaction) => ({
  category: 'community-interaction',
  event,
  actor: { id: actor.id, nickname: actor.nickname, avatar: actor.avatar },
  post: { id: post.id, summary: post.text.slice(0, 40), image: post.images[0] },
  comment: words && { summary: words },
  action: { url: `/pages/community/detail?id=${post.id}` },
})
