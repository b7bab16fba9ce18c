import type { Post } from '../community/posts'
import type { User } from '../user/users'

const DEEDS = {
  like: '点赞了你的分享',
  comment: '评论了你',
  mention: '@ 了你',
  follow: '关注了你',
}

export interface Interaction {
  event: keyof typeof DEEDS
  actor: User
  /** Without one it leads to the actor. */
  post?: Post
  /** What was written, if anything. */
  words?: string
}

/** How somebody is told that another user liked or answered what they wrote, or follows them. */
export const interactionCard = ({ event, actor, post, words }: Interaction) => ({
  category: 'community-interaction',
  event,
  title: `${actor.nickname} ${DEEDS[event]}`,
  content: words,
  actor: { id: actor.id, nickname: actor.nickname, avatar: actor.avatar },
  post: post ? { id: post.id, summary: post.text.slice(0, 40), image: post.images[0] } : { summary: '看看 TA 的主页' },
  comment: { summary: words ?? (post ? undefined : DEEDS[event]) },
  action: { url: post ? `/pages/community/detail?id=${post.id}` : `/pages/community/author-profile?userId=${actor.id}` },
})
