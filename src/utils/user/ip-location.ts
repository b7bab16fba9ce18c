import { trimmed } from '@/utils/text'

/** Where a network address is, as the backend found out. */
export interface IpLocation {
  country_code?: string
  /** "domestic" or "overseas". */
  scope?: string
  country_name?: string
  region_name?: string
  city_name?: string
  /** Ready to show; counts for places abroad. */
  label?: string
  /** How exact the place is: "city", "country" or another word. */
  level?: string
  latitude?: number
  longitude?: number
}

const SHORT_NAMES = new Map([
  ['北京市', '北京'],
  ['天津市', '天津'],
  ['上海市', '上海'],
  ['重庆市', '重庆'],
  ['新疆维吾尔自治区', '新疆'],
  ['广西壮族自治区', '广西'],
  ['宁夏回族自治区', '宁夏'],
  ['内蒙古自治区', '内蒙古'],
  ['西藏自治区', '西藏'],
  ['香港特别行政区', '香港'],
  ['澳门特别行政区', '澳门'],
])
const PROVINCE_SUFFIXES = ['省', '市']
const CITY_SUFFIXES = ['市', '地区', '盟']

export function isDomesticLocation({ country_code, scope, country_name }: IpLocation): boolean {
  return (
    trimmed(country_code).toUpperCase() === 'CN' || trimmed(scope).toLowerCase() === 'domestic' || /china|中国/i.test(trimmed(country_name))
  )
}

/** "内蒙古自治区" is "内蒙古"; other places lose the first of the endings that they have. */
export function shortenPlace(name: string, endings: string[]): string {
  const ending = endings.find(one => name.endsWith(one) && name.length > one.length) ?? ''
  return SHORT_NAMES.get(name) ?? name.slice(0, name.length - ending.length)
}

/** The place in one short line: province and city at home, the country abroad. */
export function resolveIpLocationLabel(place?: IpLocation | string | null): string {
  if (typeof place === 'string') return place.trim()
  if (typeof place !== 'object' || !place) return ''
  const country = trimmed(place.country_name)

  if (isDomesticLocation(place)) {
    const region = shortenPlace(trimmed(place.region_name), PROVINCE_SUFFIXES)
    const city = shortenPlace(trimmed(place.city_name), CITY_SUFFIXES)
    const level = trimmed(place.level).toLowerCase()
    if (level === 'city') return [...new Set([region, city])].filter(Boolean).join(' ')
    return level === 'country' ? country : region || city || country
  }
  const [region, city] = [trimmed(place.region_name), trimmed(place.city_name)]
  if (trimmed(place.scope).toLowerCase() === 'overseas') return country || region || city
  return trimmed(place.label) || [country, region, city].filter(Boolean).join(' ')
}
