import { storyOf } from './story'
import { findUser, type User } from './users'

/** What the service counts for tasks, growth value and stickers. */
export type Deed =
  | 'adoption_completed'
  | 'community_like_created'
  | 'consecutive_check_in'
  | 'diary_written'
  | 'pet_created'
  | 'pet_knowledge_viewed'
  | 'product_order_paid'
  | 'user_follower_gained'
  | 'vaccine_record_created'
  | 'weight_record_created'

/** For each user when something happened, by what it was and what it was about. */
const logs = new Map<User['id'], Map<string, { deed: Deed; at: number }>>()

function logOf(id: User['id']) {
  const log = logs.get(id) ?? new Map(storyOf(findUser(id)!).map(({ deed, about, at }) => [`${deed} ${about}`, { deed, at }]))
  logs.set(id, log)
  return log
}

/** Called where it happens. The same thing counts once, and nothing that is deleted later takes it back. */
export function did({ id }: Pick<User, 'id'>, deed: Deed, about: string | number) {
  const [log, key] = [logOf(id), `${deed} ${about}`]
  if (!log.has(key)) log.set(key, { deed, at: Date.now() })
}

/** When the user did it, the oldest first. */
export const timesOf = ({ id }: User, deed: Deed) =>
  [...logOf(id).values()]
    .filter(one => one.deed === deed)
    .map(({ at }) => at)
    .toSorted((one, other) => one - other)
