import { refuse } from '../refusal'
import { DAY } from '../times'
import { users, type User } from './users'

/** For each user the ids of the people whom they follow, or have blocked, and since when. */
type Circle = Map<number, Map<number, string>>

const since = (days: number, ...ids: number[]) =>
  new Map(ids.map((id, index) => [id, new Date(Date.now() - (days + index * 9) * DAY).toISOString()]))

export const follows: Circle = new Map([
  [1, since(30, 2, 7, 101, 108, 121, 122)],
  [2, since(12, 1, 113)],
])
export const blocks: Circle = new Map([[1, since(16, 11, 12)]])

/** Who writes in the community knows some of the others from the start, but nobody who has only just signed up. */
const acquaintances = ({ id, joinedAt }: User) => {
  const known = users.filter(other => other.id !== id && !other.joinedAt && !other.disabled && (id * 7 + other.id * 3) % 5 < 2)
  return id > 100 && !joinedAt ? since(id % 40, ...known.map(other => other.id)) : new Map<number, string>()
}

export function others(circle: Circle, user: User): Map<number, string> {
  const known = circle.get(user.id) ?? (circle === follows ? acquaintances(user) : new Map<number, string>())
  circle.set(user.id, known)
  return known
}

export const isFollowing = (user: User | undefined, other: User) => user !== undefined && others(follows, user).has(other.id)
export const hasBlocked = (user: User | undefined, other: User | undefined) =>
  user !== undefined && other !== undefined && others(blocks, user).has(other.id)

/** Refuses what would reach somebody who has blocked the user. */
export function refuseBlocked(user: User | undefined, other: User | undefined, deed: string) {
  if (hasBlocked(other, user)) refuse(403, 'BLOCKED_BY_USER', `对方已将你拉黑，无法${deed}`)
}

export const followersOf = (user: User) => users.filter(other => isFollowing(other, user))
