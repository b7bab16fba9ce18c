import { computed, ref, shallowRef } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppActionSheet, showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { toNumber } from '@/utils/numbers'
import { usePagedList } from '@/utils/page/paged-list'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { fieldsOf, recordsOf } from '@/utils/record'

import {
  compareHealthRecords,
  isCatOrDog,
  isHealthCategory,
  normalizeRecord,
  readHealthPet,
  type HealthPet,
  type HealthRecord,
  type HealthRecordList,
  type PetHealthRecords,
} from './records'

export const ALL_PETS = 'all'
const PAGE_SIZE = 50
const RED = '#d93025'

const keyOf = ({ petId, id }: HealthRecord) => `${petId}-${id}`

/** Pages put together: of a record that comes twice the newer copy counts. */
const merge = (held: HealthRecord[], next: HealthRecord[]) =>
  [...new Map([...held, ...next].map(record => [keyOf(record), record])).values()].toSorted(compareHealthRecords)

export function useVaccineBook(query: { category?: string; petId?: string }) {
  const category = ref(isHealthCategory(query.category) ? query.category : 'vaccine')
  const filterId = ref(query.petId || ALL_PETS)
  const allPets = shallowRef<HealthPet[]>([])
  const total = ref(0)
  const insight = shallowRef<{ pet: HealthPet; records: HealthRecord[] }>()
  const insights = latestRun()

  const pets = computed(() => allPets.value.filter(({ type }) => isCatOrDog(type)))
  const pet = computed(() => pets.value.find(({ id }) => id === filterId.value))

  const { items: records, ...list } = usePagedList({
    load: page =>
      apiClient.get<HealthRecordList>('/pets/health-records', {
        category: category.value,
        page,
        pageSize: PAGE_SIZE,
        ...(filterId.value !== ALL_PETS && { petId: filterId.value }),
      }),
    items(answer) {
      const known = recordsOf(answer.pets).map(readHealthPet)
      const petOf = ({ petId, pet_id }: Record<string, unknown>) => known.find(({ id }) => id === String(petId ?? pet_id))
      return recordsOf(answer.records).map(record => normalizeRecord(record, category.value, petOf(record)))
    },
    keyOf,
    merge,
    onAnswer(answer) {
      allPets.value = recordsOf(answer.pets).map(readHealthPet)
      total.value = toNumber(answer.pagination?.total)
      if (filterId.value === ALL_PETS || pet.value) return void loadInsight()
      // The page was opened for a rabbit, or for a pet that is gone.
      filterId.value = ALL_PETS
      void list.refresh()
    },
    onFailure(error) {
      log.error('获取健康记录失败', error)
      if (records.value.length) void showAppToast({ title: '刷新失败，请稍后重试', type: 'error' })
    },
  })

  /** All records of the one pet: the list may hold only some of them. */
  async function loadInsight() {
    const isLatest = insights.begin()
    const wanted = pet.value
    if (!wanted) {
      insight.value = undefined
      return
    }
    try {
      const answer = await apiClient.get<PetHealthRecords>(apiPath`/pets/${wanted.id}/health-records`)
      const owner = answer.pet ? readHealthPet(answer.pet) : wanted
      if (isLatest())
        insight.value = { pet: owner, records: recordsOf(answer.records).map(one => normalizeRecord(one, category.value, owner)) }
    } catch (error) {
      log.warn('获取单宠健康概览失败', error)
      if (isLatest()) insight.value = undefined
    }
  }

  function show(change: () => void) {
    change()
    insights.cancel()
    insight.value = undefined
    void list.reload({ clear: true })
  }

  const { run: remove } = useSubmit(
    async (record: HealthRecord) => {
      await apiClient.delete(apiPath`/pets/${record.petId}/health-records/${record.id}`)
      list.remove(keyOf(record))
      await list.refresh()
    },
    {
      ask: () => ({
        title: '删除健康记录',
        content: '删除后无法恢复，确认删除这条记录吗？',
        confirmText: '删除',
        cancelText: '取消',
        confirmColor: RED,
      }),
      loading: '删除中',
      done: '已删除',
      failed: error => errorText(error, errorText(fieldsOf(error).response, '删除失败，请稍后再试', ['data']), ['message', 'data']),
      logged: '删除健康记录失败',
      refused: () => list.refresh(),
    },
  )

  return {
    category,
    filterId,
    pets,
    pet,
    total,
    records,
    /** The shown pet's records of this category, or everything that is listed. */
    ownRecords: computed(() => {
      const known = pet.value && insight.value?.records
      return known?.length ? known.filter(record => record.category === category.value).toSorted(compareHealthRecords) : records.value
    }),
    insightPet: computed(() => insight.value?.pet ?? pet.value),
    state: computed(() => {
      const { value } = list.state
      if (value === 'loading' || value === 'failed') return value
      if (!pets.value.length) return 'no-pets'
      return records.value.length ? 'content' : 'empty'
    }),
    listState: list.state,
    load: list.reload,
    /** While nothing shows, the page says that it loads. */
    refresh: () => (records.value.length ? list.refresh() : list.reload()),
    loadMore: list.loadMore,
    showCategory: (key: typeof category.value) => key !== category.value && show(() => (category.value = key)),
    showPet: (id: string) => id !== filterId.value && show(() => (filterId.value = id)),
    async askToDelete(record: HealthRecord) {
      const chosen = await showAppActionSheet({ itemList: ['删除记录'], itemColor: RED }).catch(() => undefined)
      if (chosen?.tapIndex === 0) await remove(record)
    },
  }
}
