import { expect, it } from 'vitest'

import { buildAuthorProfileUrl } from './author'

it('takes along what is known of an author', () => {
  expect(buildAuthorProfileUrl({ id: 7 })).toBe(
    '/pages/community/author-profile?userId=7&nickname=%E8%90%8C%E5%AE%A0%E6%98%9F%E4%BA%BA&avatar=%2Fstatic%2Ficons%2Fdefault-avatar.png',
  )
  const member = { is_followed: false, is_vip: true, vip_status: 'active', vip_expire_time: '2027-01-01 00:00' }
  expect(buildAuthorProfileUrl({ id: 7, nickname: 'a&b', avatar: '/x', ...member })).toBe(
    '/pages/community/author-profile?userId=7&nickname=a%26b&avatar=%2Fx&isFollowed=0&isVip=1&vip_status=active&vip_expire_time=2027-01-01%2000%3A00',
  )
})
