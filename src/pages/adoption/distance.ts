import { fieldsOf } from '@/utils/record'

import type { AdoptionPost } from './post'

export interface Coordinates {
  latitude: number
  longitude: number
}

const EARTH_RADIUS = 6_371_000
const NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i

/** A number as the backend may send it; a blank text counts as 0. */
function toFiniteNumber(value: unknown): number | null {
  if (value === null || typeof value === 'boolean') return Number(value)
  const number = typeof value === 'string' && (NUMBER.test(value.trim()) || !value.trim()) ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : null
}

/** A place on the map, where nothing must not stand for 0°. */
export const toDegrees = (value: unknown) =>
  value === null || typeof value === 'boolean' || value === '' || String(value).trim() === '' ? null : toFiniteNumber(value)

export function normalizeCoordinates(place: unknown): Coordinates | null {
  const { latitude, lat, longitude, lng } = fieldsOf(place)
  const [north, east] = [toDegrees(latitude ?? lat), toDegrees(longitude ?? lng)]
  return north === null || east === null ? null : { latitude: north, longitude: east }
}

export const resolveEffectiveLocation = (first: unknown, second: unknown) => normalizeCoordinates(first) ?? normalizeCoordinates(second)

const radians = (degrees: number) => (degrees * Math.PI) / 180

function metresBetween(one: Coordinates, other: Coordinates): number {
  const [from, to] = [radians(one.latitude), radians(other.latitude)]
  const half = Math.sin((to - from) / 2) ** 2 + Math.cos(from) * Math.cos(to) * Math.sin(radians(other.longitude - one.longitude) / 2) ** 2
  return Math.round(EARTH_RADIUS * 2 * Math.atan2(Math.sqrt(half), Math.sqrt(1 - half)))
}

const knownNumber = (value: unknown) => (value === undefined || value === null ? null : toFiniteNumber(value))

/** In metres; what the backend worked out counts only where the phone can't. */
export function resolvePostDistance(post: Partial<AdoptionPost>, place: unknown): number | null {
  const [from, to] = [normalizeCoordinates(place), normalizeCoordinates(post)]
  return from && to ? metresBetween(from, to) : knownNumber(post.distance)
}

export function formatAdoptionDistance(value: unknown): string {
  const metres = knownNumber(value)
  if (metres === null) return ''
  return metres < 1000 ? `${Math.round(metres)}m` : `${(metres / 1000).toFixed(1)}km`
}
