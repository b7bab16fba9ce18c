import { findPost } from '../community/posts'
import { hasBlocked } from '../user/circles'
import type { User } from '../user/users'
import { COMMUNITY } from './accounts'
import { conversationOf } from './conversations'
import { interactionCard, type Interaction } from './interaction-card'
import { say } from './service'

/** A like or a follow that was taken back and given again is no news. */
const isKnown = (to: User, { event, actor, post, words }: Interaction) =>
  !words &&
  conversationOf(String(COMMUNITY.id), String(to.id)).messages.some(({ body }) => {
    const card = body as ReturnType<typeof interactionCard>
    return card.event === event && card.actor.id === actor.id && card.post.id === post?.id
  })

export function tellOfInteraction(to: User, interaction: Interaction) {
  const { actor, post } = interaction
  if (to === actor || hasBlocked(to, actor) || (post && !findPost(to, post.id)) || isKnown(to, interaction)) return
  say(String(COMMUNITY.id), String(to.id), { type: 'action-card', body: interactionCard(interaction) })
}
