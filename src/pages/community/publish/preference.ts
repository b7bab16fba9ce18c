import { attempt } from '@/utils/attempt'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'
import { toPositiveId } from '@/utils/ids'
import { fieldsOf } from '@/utils/record'

const KEY = 'community_publish_destination_preference'

/** Where the last post went to. */
export type PublishDestinationPreference = { type: 'diary' } | { type: 'community'; communityId: number }

export function normalizeCachedDestinationPreference(stored: unknown): PublishDestinationPreference | null {
  const value = typeof stored === 'string' ? stored.trim() : stored
  if (value === 'diary') return { type: 'diary' }
  if (typeof value === 'string' && !value.startsWith('{')) return communityOf(/^community:(.*)$/.exec(value)?.[1])
  const record = fieldsOf(typeof value === 'string' ? attempt('读取发布目标缓存失败:', () => JSON.parse(value) as unknown) : value)
  const type = String(record.type ?? '')
    .trim()
    .toLowerCase()
  if (type === 'diary') return { type }
  return type === 'community' ? communityOf(record.communityId || record.community_id || record.id) : null
}

function communityOf(id: unknown): PublishDestinationPreference | null {
  const communityId = toPositiveId(id)
  return communityId ? { type: 'community', communityId } : null
}

export const readCachedDestinationPreference = () => normalizeCachedDestinationPreference(readStorage(KEY))
export const cacheDiaryDestination = () => writeStorage(KEY, 'diary')
export const cacheCommunityDestination = (id: number) => writeStorage(KEY, `community:${id}`)
export const clearCachedDestination = () => removeStorage(KEY)
