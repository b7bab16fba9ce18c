import dayjs from 'dayjs'

import { now } from '@/phone'

import type { PostAuthor } from './post'

export function isMember(author?: PostAuthor | null): boolean {
  if (typeof author?.is_vip === 'boolean') return author.is_vip
  const end = author?.vip_expire_time || author?.vipExpireTime
  return String(author?.vip_status || author?.vipStatus).toLowerCase() === 'active' && Boolean(end) && dayjs(end).isAfter(now())
}

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** How long ago something was written: "3 小时前" on a card, "3小时前" below it; nothing for a time that can't be read. */
function formatAge(time: string | null | undefined, gap: string, dayPattern: string): string {
  const written = dayjs(time || Number.NaN)
  const age = now() - written.valueOf()
  if (Number.isNaN(age)) return ''
  if (age < MINUTE) return '刚刚'
  if (age < HOUR) return `${Math.floor(age / MINUTE)}${gap}分钟前`
  if (age < DAY) return `${Math.floor(age / HOUR)}${gap}小时前`
  return age < 7 * DAY ? `${Math.floor(age / DAY)}${gap}天前` : written.format(dayPattern)
}

export const formatPostTime = (time?: string | null) => formatAge(time, ' ', 'MM-DD')
export const formatCommentTime = (time?: string | null) => formatAge(time, '', 'YYYY-MM-DD')
