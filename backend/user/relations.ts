import { area, caller, idOf, notFound, ok, refuse, signedIn, type Call } from '../http'
import { findUser, type User } from './users'

/** The ids of the people whom somebody follows, or has blocked. */
type Circle = Map<number, Set<number>>

const follows: Circle = new Map([
  [1, new Set([2, 7, 101, 108, 121, 122])],
  [2, new Set([1, 113])],
  [3, new Set([1, 7, 105])],
])
const blocks: Circle = new Map()

const others = (circle: Circle, user: User) => circle.get(user.id) ?? circle.set(user.id, new Set()).get(user.id)!

export const isFollowing = (user: User | undefined, other: User) => user !== undefined && others(follows, user).has(other.id)
export const hasBlocked = (user: User | undefined, other: User) => user !== undefined && others(blocks, user).has(other.id)

export const relations = area()

const otherUser = (call: Call) => findUser(idOf(call.req.param('id'))) ?? notFound('用户不存在')

relations.post('/user/blocks/:id', signedIn, call => {
  const [user, other] = [caller(call), otherUser(call)]
  if (user === other) refuse(400, 'CANNOT_BLOCK_SELF', '不能拉黑自己')
  others(blocks, user).add(other.id)
  others(follows, user).delete(other.id)
  return ok(call)
})

relations.delete('/user/blocks/:id', signedIn, call => {
  others(blocks, caller(call)).delete(otherUser(call).id)
  return ok(call)
})
