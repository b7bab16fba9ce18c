import { apiClient } from '@/utils/api/client'
import { oncePending } from '@/utils/pending'
import { recordsOf } from '@/utils/record'
import { shortenPlace } from '@/utils/user/ip-location'

export interface RegionOption {
  name: string
  code: string
}
export type RegionLevel = 'province' | 'city' | 'district'

const SUFFIXES = { province: ['省', '市'], city: ['市', '地区', '盟', '自治州'] }

/** The form in which names are compared: "广东省" is "广东". */
export function normalizeRegionName(name: string | undefined, level: RegionLevel): string {
  const text = (name ?? '').trim()
  return level === 'district' ? text : shortenPlace(text, SUFFIXES[level])
}

export function findRegion(options: RegionOption[], name: string | undefined, level: RegionLevel): RegionOption | undefined {
  const wanted = normalizeRegionName(name, level)
  return wanted ? options.find(option => normalizeRegionName(option.name, level) === wanted) : undefined
}

const normalizeRegionOptions = (answer: unknown): RegionOption[] =>
  recordsOf<Partial<RegionOption>>(answer)
    .map(({ name, code }) => ({ name: String(name ?? ''), code: String(code ?? '') }))
    .filter(({ name, code }) => name && code)

/** What has been loaded once is known until the app closes; a failure isn't kept. */
const known = new Map<string, RegionOption[]>()

async function lookUp(level: string, load: () => Promise<unknown>): Promise<RegionOption[]> {
  const kept = known.get(level)
  if (kept) return kept
  const options = normalizeRegionOptions(await oncePending(`regions ${level}`, load))
  known.set(level, options)
  return options
}

export const loadProvinces = () =>
  lookUp('provinces', async () => (await apiClient.get<{ provinces?: unknown }>('/address/regions/provinces'))?.provinces)

export async function loadCities(provinceCode: string) {
  const code = provinceCode.trim()
  if (!code) return []
  return lookUp(`cities of ${code}`, async () => {
    const answer = await apiClient.get<{ cities?: unknown }>('/address/regions/cities', { provinceCode: code })
    return answer?.cities
  })
}

export async function loadDistricts(cityCode: string) {
  const code = cityCode.trim()
  if (!code) return []
  return lookUp(`districts of ${code}`, async () => {
    const answer = await apiClient.get<{ districts?: unknown }>('/address/regions/districts', { cityCode: code })
    return answer?.districts
  })
}
