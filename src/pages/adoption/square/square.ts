import { computed, ref, shallowRef, watch } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { onAppEvent } from '@/utils/page/events'
import { usePagedList } from '@/utils/page/paged-list'
import { fieldsOf, recordsOf } from '@/utils/record'
import { trackEvent } from '@/utils/tracker'

import { fetchAdoptionPost } from '../calls'
import { keepChosenPlace, pickAddress, readChosenPlace } from '../chosen-place'
import { normalizeCoordinates, resolveEffectiveLocation } from '../distance'
import type { AdoptionPost } from '../post'
import { onceRefreshed } from '../viewer'

export interface PetType {
  id: number
  name: string
}

const PAGE_SIZE = 8
const LONGEST_TRACKED = 40

/** The animals that look for a home, as the visitor searches and filters them. */
export function useSquare() {
  const auth = useAuthStore()
  const keyword = ref('')
  const typeId = ref<number>()
  const gender = ref<'' | 'male' | 'female'>('')
  const petTypes = shallowRef<PetType[]>([])
  const chosenPlace = shallowRef(readChosenPlace())
  /** Distances are measured from here. */
  const place = computed(() => resolveEffectiveLocation(chosenPlace.value, auth.userInfo?.ip_location))
  const userPlace = onceRefreshed(() => !chosenPlace.value && !normalizeCoordinates(auth.userInfo?.ip_location))

  const filters = () => ({
    sort: 'latest',
    keyword: keyword.value.trim() || undefined,
    typeId: typeId.value,
    gender: gender.value || undefined,
    ...place.value,
  })
  /** What the cards on the screen were asked with. */
  let asked = ''

  async function load(page: number) {
    if (page === 1) await userPlace.ensure()
    const wanted = page === 1 ? JSON.stringify(filters()) : asked
    const query = { page, pageSize: PAGE_SIZE, ...(JSON.parse(wanted) as object) }
    const answer = await apiClient.get<{ posts?: AdoptionPost[]; pagination?: { total?: number } }>('/adoption/posts', query)
    return { ...answer, wanted }
  }

  const list = usePagedList({
    load,
    items: ({ posts }) => posts,
    hasMore: ({ posts, pagination }, _, held) => Boolean(posts?.length) && Number(pagination?.total ?? 0) > held,
    onAnswer: ({ wanted }) => (asked = wanted),
    onFailure(error, step) {
      log.error('the adoption posts could not be loaded', error)
      if (step === 'first') void showAppToast({ title: '加载失败', type: 'error' })
    },
  })
  const search = () => list.reload({ clear: true })
  const isAsAsked = () => JSON.stringify(filters()) === asked

  async function fetchPetTypes() {
    const answer = await apiClient.get('/adoption/pet-options').catch((error: unknown) => log.warn('no pet types to filter by', error))
    petTypes.value = recordsOf<PetType>(fieldsOf(answer).types)
  }

  function start() {
    void fetchPetTypes()
    void search()
  }

  watch(
    () => auth.userInfo?.id,
    signedIn => {
      if (!signedIn) return
      userPlace.forget()
      start()
    },
  )
  onAppEvent('adoption:post-deleted', deleted => {
    const { postId } = fieldsOf(deleted)
    const card = list.items.value.find(({ id }) => String(id) === String(postId))
    if (card) list.remove(card.id)
  })

  onAppEvent('adoption:post-edited', async edited => {
    const fresh = await fetchAdoptionPost(Number(fieldsOf(edited).postId)).catch((error: unknown) =>
      log.warn('a card is out of date', error),
    )
    if (fresh) list.change(cards => cards.map(card => (card.id === fresh.id ? fresh : card)))
  })

  return {
    posts: list.items,
    state: list.state,
    keyword,
    typeId,
    gender,
    petTypes,
    chosenPlace,
    place,
    start,
    search,
    refresh: list.refresh,

    confirmSearch() {
      const words = keyword.value.trim()
      if (words) trackEvent('search_submit', { scene: 'adoption', keyword: words.slice(0, LONGEST_TRACKED) })
      void search()
    },

    /** A next page belongs to the cards that are there: with other filters it waits for a search. */
    async loadMore() {
      if (isAsAsked()) await list.loadMore()
    },
    /** Who taps for more gets what the search field and the filters say now. */
    showMore: () => (isAsAsked() ? list.loadMore() : search()),

    choosePlace: () =>
      pickAddress(address => {
        chosenPlace.value = keepChosenPlace(address)
        void search()
      }),
  }
}
