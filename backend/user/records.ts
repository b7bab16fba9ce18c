import type { UserInfo } from '../../src/stores/auth'
import { likesOf, posts } from '../community/posts'
import { followersOf, follows, others } from './circles'
import { levelOf } from './ladder'
import { placeOf, type User } from './users'

const likesFor = (user: User) => posts.filter(({ author }) => author === user).reduce((sum, post) => sum + likesOf(post), 0)

/** What everybody can see of a user, the user too. */
export function publicRecord(user: User) {
  const [followers, liked] = [followersOf(user).length, likesFor(user)]
  return {
    id: user.id,
    nickname: user.nickname,
    avatar: user.avatar,
    intro: user.intro,
    background: user.background,
    ip_location: placeOf(user),
    is_vip: user.isVip,
    is_verified: user.verified,
    level_info: levelOf(user),
    followers_count: followers,
    following_count: others(follows, user).size,
    liked_count: liked,
    community_reputation: user.disabled ? -120 : followers * 5 + Math.floor(liked / 10),
  }
}

/** The user's own record, as the app keeps it. */
export const ownRecord = (user: User): UserInfo => ({
  ...publicRecord(user),
  phone: user.phone,
  gender: user.gender,
  birthday: user.birthday,
  hasPassword: Boolean(user.password),
  vip_status: user.isVip ? 'active' : 'none',
})
