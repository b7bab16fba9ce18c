/** A compound, building or other point that an address can name. */
export interface PoiItem {
  id?: string | number
  name: string
  address: string
  province: string
  city: string
  district: string
  longitude?: number | string
  latitude?: number | string
  /** Metres from a point that the backend chooses. */
  distance?: number
}

const same = (one: unknown, other: unknown) => String(one) === String(other)

export function isSamePoi(one: Partial<PoiItem> | undefined, other: Partial<PoiItem> | undefined): boolean {
  if (!one || !other) return false
  if (one.id !== undefined && other.id !== undefined) return same(one.id, other.id)
  const places = [one.longitude, one.latitude, other.longitude, other.latitude]
  if (places.every(place => place !== undefined)) return same(one.longitude, other.longitude) && same(one.latitude, other.latitude)
  return (one.name ?? '').trim() === (other.name ?? '').trim() && (one.address ?? '').trim() === (other.address ?? '').trim()
}

export const mergePoiList = (held: PoiItem[], next: PoiItem[]) =>
  next.reduce((all, poi) => (all.some(known => isSamePoi(known, poi)) ? all : [...all, poi]), held)

/** The marked place stands first. */
export const sortPoisForDisplay = (pois: PoiItem[], marked?: Partial<PoiItem>) => [
  ...pois.filter(poi => isSamePoi(poi, marked)),
  ...pois.filter(poi => !isSamePoi(poi, marked)),
]

/** "356m", "1.5km", "12km"; nothing for what is no distance. */
export function formatPoiDistance(distance: unknown): string {
  const metres = Number(distance)
  if (!Number.isFinite(metres) || metres <= 0) return ''
  if (metres < 1000) return `${Math.round(metres)}m`
  const kilometres = metres / 1000
  return `${kilometres < 10 ? Number(kilometres.toFixed(1)) : Math.round(kilometres)}km`
}

/** The name in parts, each marked when it is what was searched for. */
export function splitHighlightText(name: string, keyword: string): { text: string; hit: boolean }[] {
  const wanted = keyword.trim().toLowerCase()
  const parts: { text: string; hit: boolean }[] = []
  let from = 0
  for (let at = wanted ? name.toLowerCase().indexOf(wanted) : -1; at >= 0; at = name.toLowerCase().indexOf(wanted, from)) {
    if (at > from) parts.push({ text: name.slice(from, at), hit: false })
    from = at + wanted.length
    parts.push({ text: name.slice(at, from), hit: true })
  }
  if (from < name.length || !parts.length) parts.push({ text: name.slice(from), hit: false })
  return parts
}
