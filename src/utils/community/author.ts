import { withQuery } from '../paths'
import type { PostAuthor } from './post'

const DEFAULT_AVATAR = '/static/icons/default-avatar.png'

const flag = (value: unknown) => (typeof value === 'boolean' ? Number(value) : undefined)

/** The profile of another user; what is known already goes along, so that the page has something to show at once. */
export function buildAuthorProfileUrl(author: Partial<PostAuthor> & { id: number | string }): string {
  return withQuery('/pages/community/author-profile', {
    userId: author.id,
    nickname: author.nickname || '萌宠星人',
    avatar: author.avatar || DEFAULT_AVATAR,
    isFollowed: flag(author.is_followed),
    isVip: flag(author.is_vip),
    vip_status: author.vip_status || undefined,
    vip_expire_time: author.vip_expire_time || undefined,
  })
}
