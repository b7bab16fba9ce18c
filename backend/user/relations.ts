import type { BlockStatus } from '../../src/pages/im/chat/blocking'
import type { FollowListEntry } from '../../src/pages/user/follow-list/follow-list'
import type { BlockedUser } from '../../src/utils/user/blocks'
import { tellOfInteraction } from '../chat/notices'
import { area, caller, idOf, notFound, ok, pageOf, refuse, signedIn, type Call, type Paged } from '../http'
import type { FollowStats } from '../../src/utils/user/follows'
import { blocks, followersOf, follows, hasBlocked, isFollowing, others, refuseBlocked } from './circles'
import { did } from './deeds'
import { publicRecord } from './records'
import { findUser } from './users'

export const relations = area()

const otherUser = (call: Call) => findUser(idOf(call.req.param('id'))) ?? notFound('用户不存在')

relations.get('/user/blocks', signedIn, call => {
  const blocked = [...others(blocks, caller(call))].toSorted(([, one], [, other]) => other.localeCompare(one))
  const { items, pagination } = pageOf(call, blocked)
  const rows = items.map(([id, blocked_at]): BlockedUser => {
    const { nickname, avatar } = findUser(id)!
    return { id, nickname, avatar, blocked_at }
  })
  return ok<Paged<{ users: BlockedUser[] }>>(call, { users: rows, pagination })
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
  return ok<BlockStatus>(call, {
    is_blocked: Boolean(other && hasBlocked(user, other)),
    is_blocked_by_target: Boolean(other && hasBlocked(other, user)),
  })
})

relations.post('/user/follows/:id', signedIn, call => {
  const [user, other] = [caller(call), otherUser(call)]
  if (user === other) refuse(400, 'CANNOT_FOLLOW_SELF', '不能关注自己')
  refuseBlocked(user, other, '关注')
  tellOfInteraction(other, { event: 'follow', actor: user })
  others(follows, user).set(other.id, new Date().toISOString())
  did(other, 'user_follower_gained', user.id)
  return ok(call)
})

relations.delete('/user/follows/:id', signedIn, call => {
  others(follows, caller(call)).delete(otherUser(call).id)
  return ok(call)
})

relations.get('/user/:id{[0-9]+}/follow-stats', call => {
  const [viewer, other] = [call.get('user'), otherUser(call)]
  const user = publicRecord(other)
  return ok<FollowStats & { liked_count: number; user: object }>(call, {
    followers_count: user.followers_count,
    following_count: user.following_count,
    is_followed_by_viewer: isFollowing(viewer, other),
    is_viewer_followed_by_target: viewer !== undefined && isFollowing(other, viewer),
    liked_count: user.liked_count,
    user,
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
  return ok<Paged<{ list: FollowListEntry[] }>>(call, { list, pagination })
})
