import { queryId, safeDecode } from '@/utils/paths'
import { fieldsOf, firstField, isRecord, type Fields } from '@/utils/record'
import type { IpLocation } from '@/utils/user/ip-location'

/** What the page knows of its user, from whoever told it last. */
export interface Author {
  id: number
  nickname: string
  avatar: string
  background: string
  intro: string
  ip_location?: IpLocation | string
  /** 0 shows the name in its place. */
  level: number
  level_name?: string
  liked_count: number
  community_reputation: number
  is_vip: boolean
  vip_status?: string
  vip_expire_time?: string
  is_verified: boolean
  is_followed?: boolean
  followers_count: number
  following_count: number
}

const number = (value: unknown) => (Number.isFinite(Number(value)) ? Number(value) : 0)
const flag = (value: string | undefined) => ({ 1: true, true: true, 0: false, false: false })[value ?? '']

/** The number of a level, from its own field or out of its name; 0 for none. */
export function resolveLevelNumber(level: unknown): number {
  const fields = fieldsOf(level)
  const named = Number(firstField(fields, 'current_level', 'currentLevel', 'level', 'level_no', 'levelNo'))
  if (Number.isFinite(named) && named > 0) return Math.floor(named)
  return Number(/\d+/.exec(String(firstField(fields, 'level_name', 'levelName') ?? ''))?.[0] ?? 0)
}

const REPUTATION = ['community_reputation', 'communityReputation', 'reputation', 'reputation_score']
export const normalizeReputationValue = (record: unknown) => number(firstField(fieldsOf(record), ...REPUTATION))

/** The opener tells what it knows, so that there is something to show at once. */
export function readAuthorQuery(query: Record<string, string>): Author {
  const text = (...names: string[]) => safeDecode(names.map(name => query[name]).find(Boolean))
  const count = (...names: string[]) => number(text(...names))
  return {
    id: queryId(query.userId),
    nickname: text('nickname'),
    avatar: text('avatar'),
    background: text('background', 'background_url', 'cover'),
    intro: text('intro', 'signature', 'bio'),
    level: resolveLevelNumber({ level: text('current_level', 'currentLevel', 'level'), level_name: text('level_name', 'levelName') }),
    liked_count: count('liked_count', 'likes_count', 'total_likes'),
    community_reputation: count('community_reputation', 'communityReputation', 'reputation'),
    is_vip: flag(query.isVip ?? query.is_vip) ?? false,
    vip_status: text('vip_status', 'vipStatus') || undefined,
    vip_expire_time: text('vip_expire_time', 'vipExpireTime') || undefined,
    is_verified: false,
    is_followed: flag(query.isFollowed),
    followers_count: 0,
    following_count: 0,
  }
}

/** What a user record adds to it; empty texts change nothing. */
export function learnFrom(user: Fields): Partial<Author> {
  const learnt: Partial<Author> = {}
  for (const key of ['nickname', 'avatar', 'background', 'intro', 'ip_location', 'vip_status', 'vip_expire_time'] as const)
    if (user[key]) learnt[key] = user[key] as string
  if (typeof user.is_vip === 'boolean') learnt.is_vip = user.is_vip
  if ([user.is_verified, user.real_name_verified].some(value => Number(value) === 1)) learnt.is_verified = true
  if (isRecord(user.level_info) && resolveLevelNumber(user.level_info)) learnt.level = resolveLevelNumber(user.level_info)
  if (REPUTATION.some(name => user[name] !== undefined)) learnt.community_reputation = normalizeReputationValue(user)
  return learnt
}

/** "1.3k" and "1.5w", for counts and for a reputation below zero. */
export function formatSocialCount(count: number): string {
  const size = Math.abs(count)
  const short = (unit: number, mark: string) => `${count < 0 ? '-' : ''}${Math.round((size / unit) * 10) / 10}${mark}`
  if (size >= 10_000) return short(10_000, 'w')
  return size >= 1000 ? short(1000, 'k') : String(count)
}
