import { bus, now } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'
import { fieldsOf } from '@/utils/record'

import { normalizeCoordinate, type NearbyLocation } from './position'

const ENABLED_KEY = 'nearby_friends_location_enabled'
const COORDS_KEY = 'nearby_friends_location_coords'

/** What every opening of the page shares while the session lasts. */
export const nearbyLocationMemory: { initialRefreshAttempted: boolean; location?: NearbyLocation } = { initialRefreshAttempted: false }
bus.on('auth:logged-out', () => Object.assign(nearbyLocationMemory, { initialRefreshAttempted: false, location: undefined }))

export function persistLocation(location: NearbyLocation) {
  nearbyLocationMemory.location = location
  writeStorage(ENABLED_KEY, '1')
  writeStorage(COORDS_KEY, { ...location, update_time: now(), user_id: useAuthStore().userId })
}

/** A position of this user was taken on this phone before. It may be old: the page takes a new one. */
export function hasStoredLocation(): boolean {
  const { latitude, longitude, user_id } = fieldsOf(readStorage(COORDS_KEY))
  const isPlace = normalizeCoordinate(latitude, 90) !== undefined && normalizeCoordinate(longitude, 180) !== undefined
  return isPlace && user_id === useAuthStore().userId && readStorage(ENABLED_KEY) === '1'
}

export function removeStoredLocation() {
  removeStorage(ENABLED_KEY)
  removeStorage(COORDS_KEY)
}
