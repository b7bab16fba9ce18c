import dayjs from 'dayjs'

import { now } from '@/phone'
import { formatAge } from '@/utils/dates'

import type { PostAuthor } from './post'

export function isMember(author?: PostAuthor | null): boolean {
  if (typeof author?.is_vip === 'boolean') return author.is_vip
  const end = author?.vip_expire_time || author?.vipExpireTime
  return String(author?.vip_status || author?.vipStatus).toLowerCase() === 'active' && Boolean(end) && dayjs(end).isAfter(now())
}

export const formatPostTime = (time?: string | null) => formatAge(time, 'MM-DD', { days: 7, gap: ' ' })
export const formatCommentTime = (time?: string | null) => formatAge(time, 'YYYY-MM-DD', { days: 7 })
