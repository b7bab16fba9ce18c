import { findPost } from '../community/posts'
import { hasBlocked } from '../user/circles'
import type { User } from '../user/users'
import { COMMUNITY, HELPER } from './accounts'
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

/** What the platform itself has to say, with the page that it leads to. */
export const tell = (userId: number, title: string, content: string, action: { url: string; text: string }, payload?: { scene: string }) =>
  say(String(HELPER.id), String(userId), {
    type: 'action-card',
    body: { title, content, category: 'notice', payload, action: { type: 'navigateto', ...action } },
  })
