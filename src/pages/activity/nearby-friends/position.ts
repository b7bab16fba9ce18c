import { failure, phone, words, type Position } from '@/phone'
import { attempt } from '@/utils/attempt'
import { isAppPlatform } from '@/utils/device/platform'

export interface NearbyLocation {
  latitude: number
  longitude: number
  name: string
}

const NAMELESS_PLACE = '当前位置'

const PRECISION = 1_000_000
const UNSUPPORTED = /not support(ed)?\s+(coords?\s*type|gcj02|wgs84)/i

/** To about ten centimetres; undefined for what can't be on the globe. */
export function normalizeCoordinate(value: unknown, most: number): number | undefined {
  if (value === undefined || value === null || value === '') return undefined
  const degrees = Number(value)
  return Math.abs(degrees) <= most ? Math.round(degrees * PRECISION) / PRECISION : undefined
}

export function resolveLocationName({ name, addressName, address = {} }: Partial<Position>): string {
  return name || addressName || address.poiName || address.street || address.district || address.city || NAMELESS_PLACE
}

async function requestCurrentLocation(type?: 'gcj02' | 'wgs84'): Promise<NearbyLocation> {
  if (!phone.location) throw failure('getLocation:fail this phone has no position')
  const answer = await phone.location.position({ type })
  const latitude = normalizeCoordinate(answer.latitude, 90)
  const longitude = normalizeCoordinate(answer.longitude, 180)
  if (latitude === undefined || longitude === undefined) throw new Error('INVALID_LOCATION')
  return { latitude, longitude, name: resolveLocationName(answer) }
}

/** Apps know one kind of coordinates; elsewhere the kind of the maps comes first, as far as the runtime knows it. */
export async function getCurrentLocation(): Promise<NearbyLocation> {
  for (const type of isAppPlatform() ? [] : (['gcj02', 'wgs84'] as const)) {
    try {
      return await requestCurrentLocation(type)
    } catch (error) {
      if (!UNSUPPORTED.test(words(error))) throw error
    }
  }
  return requestCurrentLocation()
}

export function isSystemLocationDisabled(): boolean {
  const enabled = attempt('the phone did not say whether its positioning is on', () =>
    phone.location?.enabled ? phone.location.enabled() : phone.device.system().locationEnabled,
  )
  return enabled === false
}
