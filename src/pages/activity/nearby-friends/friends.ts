import { ref } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast, type ToastOptions } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { usePagedList } from '@/utils/page/paged-list'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'
import { fieldsOf, recordsOf } from '@/utils/record'

import { normalizeFriend, type NearbyFriend, type RawFriend } from './friend'
import type { NearbyLocation } from './position'

export type PetType = 'all' | 'dog' | 'cat' | 'other'

interface NearbyAnswer {
  friends?: unknown
  pagination?: { page?: number; pages?: number; total?: number; limit?: number }
}

export const NEARBY_DEFAULT_RADIUS_M = 5000
export const NEARBY_PAGE_SIZE = 10

const QUIET = { silentError: true }

/** Requests for the list that are on their way: each tells the backend where the user is. */
const looks = new Set<Promise<unknown>>()
export const looksDone = () => Promise.allSettled(looks)

/** Who is around a position, within the chosen distance and with the chosen pets. */
export function useNearbyFriends(position: () => NearbyLocation | undefined) {
  const typeFilter = ref<PetType>('all')
  const maxDistance = ref(NEARBY_DEFAULT_RADIUS_M)
  const total = ref<number>()

  const { items, state, reload, loadMore, change } = usePagedList({
    load(page) {
      const { latitude, longitude } = position()!
      const query = { latitude, longitude, radius: maxDistance.value, type: typeFilter.value, page, limit: NEARBY_PAGE_SIZE }
      const look = apiClient.get<NearbyAnswer>('/community/nearby-friends', query, false, QUIET)
      looks.add(look)
      return look.finally(() => looks.delete(look))
    },
    items: answer => recordsOf<RawFriend>(answer.friends).map(normalizeFriend),
    // Who has no id goes by their name, which somebody else may have too.
    merge: (held, next) => [...held, ...next],
    onAnswer: ({ pagination }) => (total.value = pagination?.total),
    onFailure(error) {
      log.warn('the people nearby could not be loaded', error)
      if (position() && !fieldsOf(error).handled) {
        void showAppToast({ title: errorText(error, '附近宠友加载失败', ['message']), type: 'error', icon: 'none' })
      }
    },
  })

  const showFriends = () => reload({ clear: true })

  function selectType(type: PetType) {
    if (type === typeFilter.value) return
    typeFilter.value = type
    void showFriends()
  }

  function applyDistance(metres: number) {
    maxDistance.value = metres
    void showFriends()
  }

  function resetFilters() {
    typeFilter.value = 'all'
    maxDistance.value = NEARBY_DEFAULT_RADIUS_M
  }

  function resetAll() {
    resetFilters()
    void showFriends()
  }

  const { run: greetFriend, isBusy: isGreeting } = useSubmit(sendGreeting, {
    failed: error => errorText(error, '打招呼失败，请稍后重试', ['message']),
    follow(toast, { id }) {
      change(friends => friends.map(friend => (friend.id === id ? { ...friend, greeted: true } : friend)))
      void showAppToast({ type: 'info', icon: 'none', ...toast })
    },
  })

  return {
    friends: items,
    state,
    total,
    typeFilter,
    maxDistance,
    showFriends,
    loadMore,
    selectType,
    applyDistance,
    resetFilters,
    resetAll,
    greetFriend,
    isGreeting,
  }
}

/** Whoever was greeted before, on another phone perhaps, counts as greeted too. */
async function sendGreeting({ id, owner }: NearbyFriend): Promise<ToastOptions> {
  try {
    await apiClient.post(apiPath`/community/nearby-friends/${id}/greet`, {}, false, QUIET)
    return { title: `招呼已送达 ${owner}，等 TA 回应吧`, duration: 2200 }
  } catch (error) {
    if (fieldsOf(error).code !== 'ALREADY_GREETED') throw error
    return { title: '已经给该宠友打过招呼了' }
  }
}
