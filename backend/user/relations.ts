import type { BlockedUser } from '../../src/utils/user/blocks'
import { area, caller, idOf, notFound, ok, pageOf, refuse, signedIn, type Call } from '../http'
import { findUser, type User } from './users'

/** For each user the ids of the people whom they follow, or have blocked, and since when. */
type Circle = Map<number, Map<number, string>>

const since = (days: number, ...ids: number[]) =>
  new Map(ids.map((id, index) => [id, new Date(Date.now() - (days + index * 9) * 86_400_000).toISOString()]))

const follows: Circle = new Map([
  [1, since(30, 2, 7, 101, 108, 121, 122)],
  [2, since(12, 1, 113)],
  [3, since(5, 1, 7, 105)],
])
const blocks: Circle = new Map([[1, since(16, 11, 12)]])

const others = (circle: Circle, user: User) => circle.get(user.id) ?? circle.set(user.id, new Map()).get(user.id)!

export const isFollowing = (user: User | undefined, other: User) => user !== undefined && others(follows, user).has(other.id)
export const hasBlocked = (user: User | undefined, other: User) => user !== undefined && others(blocks, user).has(other.id)

export const relations = area()

const otherUser = (call: Call) => findUser(idOf(call.req.param('id'))) ?? notFound('用户不存在')

relations.get('/user/blocks', signedIn, call => {
  const blocked = [...others(blocks, caller(call))].toSorted(([, one], [, other]) => other.localeCompare(one))
  const { items, pagination } = pageOf(call, blocked)
  const rows = items.map(([id, blocked_at]): BlockedUser => {
    const { nickname, avatar } = findUser(id)!
    return { id, nickname, avatar, blocked_at }
  })
  return ok(call, { users: rows, pagination })
})

relations.post('/user/blocks/:id', signedIn, call => {
  const [user, other] = [caller(call), otherUser(call)]
  if (user === other) refuse(400, 'CANNOT_BLOCK_SELF', '不能拉黑自己')
  others(blocks, user).set(other.id, new Date().toISOString())
  others(follows, user).delete(other.id)
  return ok(call)
})

relations.delete('/user/blocks/:id', signedIn, call => {
  others(blocks, caller(call)).delete(otherUser(call).id)
  return ok(call)
})
