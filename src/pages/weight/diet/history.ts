import { computed, ref, shallowRef } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { errorText } from '@/utils/errors'
import { numberOf } from '@/utils/numbers'
import { usePagedList } from '@/utils/page/paged-list'
import { useSubmit } from '@/utils/page/submit'
import { apiPath, withQuery } from '@/utils/paths'
import { fieldsOf, recordsOf } from '@/utils/record'

import { usePagePet } from '../page-pet'
import type { DietCategoryOption, DietList, DietRecord } from './diets'

const ALL = 'all'
const PAGE_SIZE = 20

export function useDietHistory(givenPet: number) {
  const pagePet = usePagePet({ petId: givenPet, prefers: 'app', changed: () => list.reload({ clear: true }) })
  const { petId } = pagePet
  const categories = shallowRef<DietCategoryOption[]>([])
  const filter = ref(ALL)
  const total = ref(0)
  /** The last one asked for. */
  let page = 1

  const category = () => (filter.value === ALL ? undefined : filter.value)

  const {
    items: records,
    state,
    ...list
  } = usePagedList({
    async load(asked) {
      const owner = pagePet.listedPet()
      page = asked
      if (owner === undefined) return {}
      const query = { page: asked, pageSize: PAGE_SIZE, ...(category() && { category: category() }) }
      return apiClient.get<DietList>(apiPath`/pets/${owner}/diets`, query)
    },
    items: answer => answer.records,
    onAnswer({ records: answered = [], pagination }) {
      total.value = numberOf(pagination?.total) ?? answered.length
    },
    onFailure: error => log.error('获取饮食记录失败', error),
  })

  async function fetchCategories() {
    try {
      categories.value = recordsOf<DietCategoryOption>(fieldsOf(await apiClient.get('/pets/diets/options')).categories)
    } catch (error) {
      log.error('获取饮食类别失败', error)
    }
  }

  async function show({ whole = false } = {}) {
    const before = petId.value
    await pagePet.fetchPets()
    await (petId.value === before ? list.refresh({ whole }) : list.reload({ clear: true }))
  }

  const { run: remove, isBusy: isDeleting } = useSubmit(
    async ({ id }: DietRecord, owner: number) => {
      const query = { page, pageSize: PAGE_SIZE, category: category() }
      await apiClient.delete(withQuery(apiPath`/pets/${owner}/diets/${id}`, query))
      list.remove(id)
      await list.refresh()
    },
    {
      ask: () => ({
        title: '删除饮食记录',
        content: '删除后将无法恢复，确定继续吗？',
        confirmText: '删除',
        confirmColor: '#ff3b30',
      }),
      loading: '删除中',
      done: '已删除',
      failed: error => errorText(error, '删除失败，请稍后再试', ['message', 'data']),
      logged: '删除饮食记录失败',
      refused: () => show({ whole: true }),
    },
  )

  return {
    ...pagePet,
    filters: computed(() => [{ key: ALL, label: '全部' }, ...categories.value.map(({ value, label }) => ({ key: value, label }))]),
    filter,
    records,
    state,
    total,
    fetchCategories,
    show,
    refresh: list.refresh,
    loadMore: list.loadMore,
    chooseFilter(value: string) {
      if (value === filter.value) return
      filter.value = value
      void list.reload({ clear: true })
    },
    deleteRecord: (record: DietRecord) => void remove(record, petId.value!),
    isDeleting,
  }
}
