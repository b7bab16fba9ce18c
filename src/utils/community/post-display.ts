import { now } from '@/phone'
import { formatAgo, momentOf } from '@/utils/dates'

import type { PostAuthor } from './post'

export function isMember(author?: PostAuthor | null): boolean {
  if (typeof author?.is_vip === 'boolean') return author.is_vip
  return (
    String(author?.vip_status || author?.vipStatus).toLowerCase() === 'active' &&
    momentOf(author?.vip_expire_time || author?.vipExpireTime) > now()
  )
}

export const formatPostTime = (time?: string | null) => formatAgo(time, 'MM-DD', { days: 7, gap: ' ' })
export const formatCommentTime = (time?: string | null) => formatAgo(time, 'YYYY-MM-DD', { days: 7 })
