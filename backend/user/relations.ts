import type { BlockedUser } from '../../src/utils/user/blocks'
import { area, caller, idOf, notFound, ok, pageOf, refuse, signedIn, type Call } from '../http'
import { pictures } from '../pictures'
import type { FollowStats } from '../../src/utils/user/follows'
import { findUser, placeOf, users, type User } from './users'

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
export const hasBlocked = (user: User | undefined, other: User | undefined) =>
  user !== undefined && other !== undefined && others(blocks, user).has(other.id)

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

relations.get('/user/blocks/:id/status', signedIn, call => {
  const other = findUser(call.req.param('id'))
  const user = caller(call)
  return ok(call, {
    is_blocked: Boolean(other && hasBlocked(user, other)),
    is_blocked_by_target: Boolean(other && hasBlocked(other, user)),
  })
})

relations.post('/user/follows/:id', signedIn, call => {
  const [user, other] = [caller(call), otherUser(call)]
  if (user === other) refuse(400, 'CANNOT_FOLLOW_SELF', '不能关注自己')
  if (hasBlocked(other, user)) refuse(403, 'BLOCKED', '对方已将你拉黑，无法关注')
  others(follows, user).set(other.id, new Date().toISOString())
  return ok(call)
})

relations.delete('/user/follows/:id', signedIn, call => {
  others(follows, caller(call)).delete(otherUser(call).id)
  return ok(call)
})

/** The sample users among them, and the people outside. */
const followersOf = (user: User) => user.followers + users.filter(other => isFollowing(other, user)).length

relations.get('/user/:id{[0-9]+}/follow-stats', call => {
  const [viewer, user] = [call.get('user'), otherUser(call)]
  return ok<FollowStats & { liked_count: number; user: object }>(call, {
    followers_count: followersOf(user),
    following_count: user.following + others(follows, user).size,
    is_followed_by_viewer: isFollowing(viewer, user),
    is_viewer_followed_by_target: viewer !== undefined && isFollowing(user, viewer),
    liked_count: user.followers * 9 + user.id,
    user: {
      id: user.id,
      nickname: user.nickname,
      avatar: user.avatar,
      intro: user.intro,
      background: user.id % 3 ? pictures.place(user.id) : '',
      ip_location: placeOf(user),
      level_info: { current_level: 1 + (user.id % 8), level_name: `Lv${1 + (user.id % 8)}` },
      is_vip: user.isVip,
      is_verified: user.verified,
      community_reputation: user.disabled ? -120 : (user.id * 173) % 2600,
    },
  })
})
