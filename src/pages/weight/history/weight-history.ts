import { computed, ref, shallowRef } from 'vue'

import { log, now } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { numberOf } from '@/utils/numbers'
import { usePagedList } from '@/utils/page/paged-list'
import { useSubmit } from '@/utils/page/submit'
import { apiPath, withQuery } from '@/utils/paths'
import { getWeightUnitSymbol } from '@/utils/pet/profile'

import { usePagePet } from '../page-pet'
import {
  emptySummary,
  isBreedMissing,
  readRange,
  readSummary,
  readWeights,
  type ChartRange,
  type WeightList,
  type WeightRange,
  type WeightRecord,
} from './records'
import { decorateRecords, getDateRange, toChartSeries } from './texts'

const PAGE_SIZE = 20
const CHART_PAGE_SIZE = 100
const MOST_CHART_PAGES = 10

export function useWeightHistory(givenPet: number) {
  const pagePet = usePagePet({ petId: givenPet, prefers: 'page', changed: () => load({ clear: true }) })
  const { petId, pet } = pagePet

  const summary = ref(emptySummary())
  const normalRange = shallowRef<WeightRange>()
  const chartRange = ref<ChartRange>('30d')
  const chartRecords = shallowRef<WeightRecord[]>([])
  const chartLoading = ref(false)
  const normalRangeRuns = latestRun()
  const chartRuns = latestRun()
  let asked = 1
  /** Of the last page that was loaded. */
  let paging = { page: 1, pageSize: PAGE_SIZE }

  const unit = computed(() => summary.value.unit || getWeightUnitSymbol(pet.value ?? {}))

  const { items, state, ...list } = usePagedList({
    async load(page) {
      const owner = pagePet.listedPet()
      asked = page
      if (owner === undefined) return {}
      return apiClient.get<WeightList>(apiPath`/pets/${owner}/weights`, { page, pageSize: paging.pageSize })
    },
    items: answer => readWeights(answer.records),
    onAnswer(answer) {
      summary.value = readSummary(summary.value, answer.summary)
      paging = { page: asked, pageSize: numberOf(answer.pagination?.pageSize) || paging.pageSize }
      if (asked === 1) void fetchNormalRange()
    },
    onFailure: error => log.error('获取体重记录失败', error),
  })

  async function fetchNormalRange() {
    const isLatest = normalRangeRuns.begin()
    if (!pet.value || isBreedMissing(pet.value) || !summary.value.totalRecords) {
      normalRange.value = undefined
      return
    }
    const answer = await apiClient.get<{ range?: WeightRange }>(apiPath`/pets/${pet.value.id}/weight-range`).catch((error: unknown) => {
      log.error('获取正常体重区间失败', error)
    })
    if (isLatest()) normalRange.value = readRange(answer?.range, summary.value)
  }

  async function fetchChartRecords() {
    const isLatest = chartRuns.begin()
    chartLoading.value = true
    try {
      const found = petId.value === undefined ? [] : await fetchPeriod(petId.value, chartRange.value, isLatest)
      if (isLatest()) chartRecords.value = found
    } catch (error) {
      log.error('获取体重图表数据失败', error)
      if (isLatest()) chartRecords.value = []
    }
    if (isLatest()) chartLoading.value = false
  }

  function chooseChartRange(chosen: ChartRange) {
    if (chosen === chartRange.value) return
    chartRange.value = chosen
    void fetchChartRecords()
  }

  /** Everything about the pet. With `clear` nothing of the one before stays on the screen, nor arrives later. */
  async function load({ clear = false } = {}) {
    if (clear) {
      summary.value = emptySummary()
      normalRange.value = undefined
      chartRecords.value = []
      normalRangeRuns.cancel()
      paging = { page: 1, pageSize: PAGE_SIZE }
    }
    await Promise.all([clear ? list.reload({ clear }) : list.refresh(), fetchChartRecords()])
  }

  async function show() {
    const before = petId.value
    await pagePet.fetchPets()
    await load({ clear: petId.value !== before })
  }

  const { run: remove, isBusy: isDeleting } = useSubmit(
    async ({ id }: WeightRecord, owner: number) => {
      const { page, pageSize } = paging
      const answer = await apiClient.delete<WeightList>(withQuery(apiPath`/pets/${owner}/weights/${id}`, { page, pageSize }))
      if (owner !== petId.value) return
      summary.value = readSummary(summary.value, answer?.summary)
      list.remove(id)
      await load()
    },
    {
      ask: () => ({
        title: '删除体重记录',
        content: '删除后无法恢复，确认删除这条记录吗？',
        confirmText: '删除',
        confirmColor: '#ff3b30',
      }),
      loading: '删除中',
      done: '已删除',
      failed: error => errorText(error, '删除失败，请稍后再试', ['message', 'data']),
      logged: '删除体重记录失败',
      refused: () => show(),
    },
  )

  return {
    ...pagePet,
    summary,
    normalRange,
    unit,
    records: computed(() => decorateRecords(items.value, unit.value)),
    state,
    loadMore: list.loadMore,
    chartRange,
    chartSeries: computed(() => toChartSeries(chartRecords.value)),
    chartLoading,
    chooseChartRange,
    load,
    show,
    deleteRecord: (record: WeightRecord) => void remove(record, petId.value!),
    isDeleting,
  }
}

/** All weights of a period, up to a thousand. */
async function fetchPeriod(petId: number, chartRange: ChartRange, goesOn: () => boolean): Promise<WeightRecord[]> {
  const found: WeightRecord[] = []
  const period = getDateRange(chartRange, now())
  for (let page = 1; page <= MOST_CHART_PAGES && goesOn(); page += 1) {
    const query = { page, pageSize: CHART_PAGE_SIZE, ...period }
    const { records, pagination } = await apiClient.get<WeightList>(apiPath`/pets/${petId}/weights`, query)
    found.push(...readWeights(records))
    if (page >= (pagination?.totalPages ?? 0)) break
  }
  return found
}
