import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'

import { log } from '@/phone'
import { isSamePoi, mergePoiList, sortPoisForDisplay, type PoiItem } from '@/utils/address/places'
import { findRegion, loadCities, loadDistricts, loadProvinces, type RegionLevel, type RegionOption } from '@/utils/address/regions'
import { apiClient } from '@/utils/api/client'
import { latestRun } from '@/utils/latest'
import { usePagedList } from '@/utils/page/paged-list'
import { recordsOf } from '@/utils/record'

interface LocationPickerOptions {
  keyword?: string
  /** Places a page. */
  count?: number
  onSelect?(place: PoiItem): void
  /** Chosen beforehand, as far as its names are found. */
  initialRegion?: { provinceName?: string; cityName?: string; districtName?: string }
  /** Marked as the present choice. */
  selectedPoi?: Partial<PoiItem>
}

const DEFAULT_KEYWORD = '小区'
const LEVELS = ['province', 'city', 'district'] as const
const FAILED = {
  province: '省市区数据加载失败，请稍后再试',
  city: '城市数据加载失败，请稍后再试',
  district: '区县数据加载失败，请稍后再试',
}

export function useLocationPicker() {
  const visible = ref(false)
  const panel = ref<'region' | 'search'>('region')
  const stage = ref<RegionLevel>('province')
  const regions = reactive<Record<RegionLevel, RegionOption[]>>({ province: [], city: [], district: [] })
  const chosen = reactive<Partial<Record<RegionLevel, RegionOption>>>({})
  const regionLoading = ref(false)
  const regionError = ref('')
  const keyword = ref('')
  const marked = shallowRef<Partial<PoiItem>>()
  const regionRuns = latestRun()

  let options: LocationPickerOptions = {}
  let count = 20

  const withRegion = (poi: Partial<PoiItem>): PoiItem => ({
    ...poi,
    name: poi.name ?? '',
    address: poi.address ?? '',
    province: poi.province || chosen.province?.name || '',
    city: poi.city || chosen.city?.name || '',
    district: poi.district || chosen.district?.name || '',
  })

  const { items, state, reload, loadMore, change } = usePagedList({
    load: page =>
      apiClient.get<{ pois?: Partial<PoiItem>[] }>('/address/pois/region', {
        adminCode: chosen.district?.code,
        keyword: keyword.value.trim() || DEFAULT_KEYWORD,
        count,
        page: page - 1,
      }),
    items: answer => recordsOf<Partial<PoiItem>>(answer.pois).map(withRegion),
    hasMore: answer => recordsOf(answer.pois).length >= count,
    merge: mergePoiList,
    onFailure(error, step) {
      log.warn('places could not be loaded', error)
      if (step === 'first') change(() => [])
    },
  })
  const places = computed(() => sortPoisForDisplay(items.value, marked.value))

  function search({ clear = false } = {}) {
    if (chosen.district) void reload({ clear })
  }

  /** Forgets what was chosen and listed below this level. */
  function clearBelow(level: RegionLevel) {
    for (const lower of LEVELS.slice(LEVELS.indexOf(level) + 1)) {
      regions[lower] = []
      chosen[lower] = undefined
    }
  }

  function openSearch() {
    panel.value = 'search'
    search({ clear: true })
  }

  /** The list below a chosen province or city; nothing when another choice was made meanwhile. */
  async function loadBelow(level: 'province' | 'city', isLatest: () => boolean): Promise<boolean> {
    const whole = chosen[level]!
    const parts = await (level === 'province' ? loadCities(whole.code) : loadDistricts(whole.code))
    if (!isLatest()) return false
    // A city without districts, as Dongguan, counts as its only one.
    regions[level === 'province' ? 'city' : 'district'] = parts.length ? parts : [whole]
    return true
  }

  async function choose(level: RegionLevel, option: RegionOption) {
    chosen[level] = option
    clearBelow(level)
    marked.value = undefined
    regionError.value = ''
    const isLatest = regionRuns.begin()
    regionLoading.value = false
    if (level === 'district') return openSearch()

    const below = level === 'province' ? 'city' : 'district'
    regionLoading.value = true
    try {
      if (await loadBelow(level, isLatest)) stage.value = below
    } catch (error) {
      log.warn(`the regions of ${option.name} could not be loaded`, error)
      if (isLatest()) regionError.value = FAILED[below]
    } finally {
      if (isLatest()) regionLoading.value = false
    }
  }

  /** Chooses the given names one after the other, as far as they are found. */
  async function applyInitialRegion(isLatest: () => boolean) {
    const { provinceName, cityName, districtName } = options.initialRegion ?? {}
    const list = await loadProvinces()
    if (!isLatest()) return
    regions.province = list
    chosen.province = findRegion(list, provinceName, 'province')
    if (!chosen.province || !(await loadBelow('province', isLatest))) return
    chosen.city = findRegion(regions.city, cityName, 'city')
    if (!chosen.city || !(await loadBelow('city', isLatest))) return
    chosen.district = findRegion(regions.district, districtName, 'district') ?? regions.district.find(one => one === chosen.city)
  }

  async function loadRegions() {
    const isLatest = regionRuns.begin()
    regionError.value = ''
    regionLoading.value = true
    try {
      await applyInitialRegion(isLatest)
    } catch (error) {
      log.warn('the regions could not be loaded', error)
      if (isLatest()) regionError.value = FAILED.province
    }
    if (!isLatest()) return
    regionLoading.value = false
    if (chosen.district) return openSearch()
    stage.value = chosen.city ? 'district' : chosen.province ? 'city' : 'province'
  }

  async function show(given: LocationPickerOptions = {}) {
    options = given
    count = Number.isFinite(given.count) && given.count! > 0 ? given.count! : 20
    keyword.value = given.keyword ?? ''
    marked.value = given.selectedPoi && { ...given.selectedPoi }
    panel.value = 'region'
    stage.value = 'province'
    regions.province = []
    chosen.province = undefined
    clearBelow('province')
    visible.value = true
    await loadRegions()
  }

  function hide() {
    regionRuns.cancel()
    visible.value = false
  }

  const canOpen = (level: RegionLevel) => level === 'province' || Boolean(level === 'city' ? chosen.province : chosen.city)

  function openStage(level: RegionLevel) {
    if (!canOpen(level)) return
    if (regions[level].length) regionError.value = ''
    panel.value = 'region'
    stage.value = level
  }

  function pick(place: PoiItem) {
    const { onSelect } = options
    options = {}
    hide()
    try {
      onSelect?.(withRegion(place))
    } catch (error) {
      log.error('a chosen place could not be used', error)
    }
  }

  onScopeDispose(hide)

  return {
    visible,
    panel,
    stage,
    regions,
    chosen,
    regionLoading,
    regionError,
    keyword,
    places,
    state,
    isMarked: (place: PoiItem) => isSamePoi(place, marked.value),
    show,
    hide,
    choose,
    canOpen,
    openStage,
    retryRegions: loadRegions,
    search,
    loadMore,
    pick,
  }
}
