/** A pet owner nearby, as the backend sends them. */
export interface RawFriend {
  id?: number | string
  owner?: string
  nickname?: string
  avatar?: string
  /** Stands on the colour `bg` where no avatar is. */
  initial?: string
  bg?: string
  pet?: string
  tags?: string[]
  note?: string
  intro?: string
  greeted?: boolean
  distance_m?: number
  dist?: number
  distance_label?: string
}

export type NearbyFriend = RawFriend &
  Required<Pick<RawFriend, 'id' | 'owner' | 'avatar' | 'initial' | 'bg' | 'tags' | 'note' | 'greeted' | 'distance_label'>>

export function normalizeFriend(raw: RawFriend): NearbyFriend {
  const owner = raw.owner || raw.nickname || `用户${raw.id || ''}`
  return {
    ...raw,
    owner,
    id: Number(raw.id) || raw.id || owner,
    avatar: raw.avatar || '',
    initial: raw.initial || ownerInitial(owner),
    bg: raw.bg || '#FFF0E6',
    tags: Array.isArray(raw.tags) ? raw.tags : [],
    note: raw.note || raw.intro || 'TA还没有填写简介',
    greeted: Boolean(raw.greeted),
    distance_label: raw.distance_label || formatDistance(raw.distance_m ?? raw.dist),
  }
}

export const ownerInitial = (name: string) => [...name.trim()][0]?.toUpperCase() ?? '友'

export function formatDistance(value: unknown): string {
  const metres = Math.max(0, Math.round(Number(value) || 0))
  return metres < 1000 ? `${metres}m` : `${(metres / 1000).toFixed(1).replace('.0', '')}km`
}
