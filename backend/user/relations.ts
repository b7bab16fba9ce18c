import type { FollowListEntry } from '../../src/pages/user/follow-list/follow-list'
import type { BlockedUser } from '../../src/utils/user/blocks'
import { tellOfInteraction } from '../chat/notices'
import { area, caller, idOf, notFound, ok, pageOf, refuse, signedIn, type Call } from '../http'
import { pictures } from '../pictures'
import type { FollowStats } from '../../src/utils/user/follows'
import { blocks, followersOf, follows, hasBlocked, isFollowing, others } from './circles'
import { findUser, placeOf } from './users'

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
  if (!isFollowing(user, other)) tellOfInteraction(other, { event: 'follow', actor: user })
  others(follows, user).set(other.id, new Date().toISOString())
  return ok(call)
})

relations.delete('/user/follows/:id', signedIn, call => {
  others(follows, caller(call)).delete(otherUser(call).id)
  return ok(call)
})

relations.get('/user/:id{[0-9]+}/follow-stats', call => {
  const [viewer, user] = [call.get('user'), otherUser(call)]
  return ok<FollowStats & { liked_count: number; user: object }>(call, {
    followers_count: followersOf(user).length,
    following_count: others(follows, user).size,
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

relations.get('/user/:id{[0-9]+}/follows', call => {
  const [viewer, user] = [call.get('user'), otherUser(call)]
  const listed =
    call.req.query('type') === 'followers'
      ? followersOf(user)
      : [...others(follows, user).keys()].flatMap(id => findUser(id) ?? []).toReversed()
  const { items, pagination } = pageOf(call, listed)
  const list = items.map((other): FollowListEntry => ({
    id: other.id,
    nickname: other.nickname,
    avatar: other.avatar,
    is_followed_by_viewer: isFollowing(viewer, other),
    is_mutual_with_target: isFollowing(other, user) && isFollowing(user, other),
  }))
  return ok(call, { list, pagination })
})
