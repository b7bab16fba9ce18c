import type { User } from '../user/users'
import { COMMUNITY } from './accounts'
import { interactionCard, type Interaction } from './interaction-card'
import { say } from './service'

export function tellOfInteraction(to: User, interaction: Interaction) {
  if (to !== interaction.actor) say(String(COMMUNITY.id), String(to.id), { type: 'action-card', body: interactionCard(interaction) })
}
