import type { UserInfo } from '../../src/stores/auth'
import { followersOf, follows, others } from './circles'
import { levelOf } from './ladder'
import { placeOf, type User } from './users'

/** The user's own record, as the app keeps it. */
export const ownRecord = (user: User): UserInfo => ({
  id: user.id,
  nickname: user.nickname,
  avatar: user.avatar,
  phone: user.phone,
  gender: user.gender,
  birthday: user.birthday,
  intro: user.intro,
  background: user.background,
  is_verified: user.verified,
  level_info: levelOf(user),
  liked_count: user.followers * 9 + user.id,
  community_reputation: (user.id * 173) % 2600,
  hasPassword: Boolean(user.password),
  ip_location: placeOf(user),
  is_vip: user.isVip,
  vip_status: user.isVip ? 'active' : 'none',
  followers_count: followersOf(user).length,
  following_count: others(follows, user).size,
})
