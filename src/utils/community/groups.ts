import { firstField, isRecord, recordsOf, type Fields } from '@/utils/record'
import { trimmed } from '@/utils/text'

import { toPositiveId } from '../ids'
import type { CommunityTopic } from './topic'

/** A community, as every page reads it. */
export interface CommunityGroup {
  id: number
  name: string
  intro: string
  avatar_url: string
  cover_url: string
  tags: string[]
  /** Nobody can join a "private" one by a button. */
  type: string
  allowed_post_types: string[]
  member_count: number
  post_count: number
  is_default: boolean
  viewer_membership: CommunityMembership | null
  normalized_name?: string
  normalizedName?: string
  rules?: CommunityRule[]
  topics?: (Partial<CommunityTopic> | string)[]
  topic_names?: string[]
  topicNames?: string[]
}

export interface CommunityRule {
  /** False and 0 hide it. */
  enabled?: boolean | number
  description?: string
  label?: string
  name?: string
  rule_key?: string
}

export interface CommunityMembership {
  community_id?: number
  /** Missing counts as "active". */
  status?: string
  role?: string
}

const DEFAULT_COMMUNITY = 'official-general'
const ALL_POST_TYPES = ['text', 'image', 'poll']

const count = (value: unknown) => Number(value) || 0

/** Every post may stand there without being offered it as a destination. */
export const isDefaultCommunity = (community?: object | null) => {
  const { normalized_name, normalizedName } = (community ?? {}) as Fields
  return trimmed(normalized_name || normalizedName).toLowerCase() === DEFAULT_COMMUNITY
}

export function isCommunityJoined(community?: object | null): boolean {
  const { viewerMembership, viewer_membership: membership = viewerMembership } = (community ?? {}) as Fields
  return isRecord(membership) && trimmed(membership.status || 'active').toLowerCase() === 'active'
}

/** Nothing for a record without an id. Of a short record only the fields that it has are laid over what is `known`. */
export function normalizeCommunity(raw: unknown, known?: CommunityGroup): CommunityGroup | null {
  const id = isRecord(raw) && toPositiveId(raw.id)
  if (!id) return null
  const fields: Fields = { ...known, ...raw }
  const first = (...names: string[]) => firstField(raw, ...names) ?? fields[names[0]!]
  const types = [fields.allowed_post_types, fields.allowedPostTypes].find(Array.isArray) ?? []
  return {
    ...fields,
    id,
    name: trimmed(fields.name),
    intro: trimmed(fields.intro),
    avatar_url: trimmed(first('avatar_url', 'avatarUrl', 'avatar')),
    cover_url: trimmed(first('cover_url', 'coverUrl', 'cover')),
    tags: Array.isArray(fields.tags) ? fields.tags.map(trimmed).filter(Boolean) : [],
    type: trimmed(fields.type) || 'public',
    allowed_post_types: types.length ? types.map(trimmed) : ALL_POST_TYPES,
    member_count: count(first('member_count', 'memberCount')),
    post_count: count(first('post_count', 'postCount')),
    is_default: first('is_default', 'isDefault') === true,
    viewer_membership: (first('viewer_membership', 'viewerMembership') as CommunityMembership | undefined) ?? null,
  }
}

export function normalizeTopic(raw: unknown, place = 0): CommunityTopic | null {
  if (!isRecord(raw)) return null
  const id = toPositiveId(raw.id)
  const name = trimmed(raw.name || raw.label || raw.title)
  if (!id || !name) return null
  return {
    id,
    name,
    normalized_name: trimmed(raw.normalized_name || raw.normalizedName) || name,
    post_count: count(raw.post_count ?? raw.postCount),
    recent_post_count: count(raw.recent_post_count ?? raw.recentPostCount),
    last_used_at: trimmed(raw.last_used_at ?? raw.lastUsedAt) || null,
    sort_order: Number.isFinite(Number(raw.sort_order ?? Number.NaN)) ? Number(raw.sort_order) : place,
  }
}

export const normalizeTopics = (list: unknown): CommunityTopic[] =>
  recordsOf(list)
    .map(normalizeTopic)
    .filter(topic => topic !== null)
