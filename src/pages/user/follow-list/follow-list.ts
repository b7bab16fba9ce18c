import { computed, ref } from 'vue'

import { log, onLoad } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { toNumber } from '@/utils/numbers'
import { useLeaveLater } from '@/utils/page/leave'
import { useLoaded } from '@/utils/page/loaded'
import { usePagedList } from '@/utils/page/paged-list'
import { mayAct, onNewViewer } from '@/utils/page/sign-in'
import { apiPath, queryId } from '@/utils/paths'
import { useFollow } from '@/utils/user/follow-button'
import type { FollowStats } from '@/utils/user/follows'
import { recordsOf } from '@/utils/record'
import { onRelationChange } from '@/utils/user/relation'

import type { ListType } from './texts'

export interface FollowListEntry {
  id: number
  nickname?: string
  avatar?: string
  is_followed_by_viewer?: boolean
  /** This user and the list's owner follow each other. */
  is_mutual_with_target?: boolean
}

/** Whom a user follows, and who follows them. */
export function useFollowList() {
  const auth = useAuthStore()
  const leaveLater = useLeaveLater()
  const targetId = ref(0)
  const type = ref<ListType>('following')
  const viewerId = computed(() => Number(auth.userInfo?.id) || 0)
  const isOwn = computed(() => viewerId.value > 0 && viewerId.value === targetId.value)

  const list = usePagedList({
    load: page =>
      apiClient.get<{ list?: FollowListEntry[] }>(apiPath`/user/${targetId.value}/follows`, { type: type.value, page, limit: 20 }),
    items: answer => recordsOf<FollowListEntry>(answer.list).map(entry => ({ ...entry, id: toNumber(entry.id) })),
    onFailure(error, step) {
      log.error('a list of follows could not be loaded', error)
      if (step === 'more') void showAppToast({ title: errorText(error, '加载失败，请稍后再试', ['message']), type: 'error', icon: 'none' })
    },
  })

  const { value: stats, reload: reloadStats } = useLoaded(
    async () => (await apiClient.get<FollowStats | undefined>(apiPath`/user/${targetId.value}/follow-stats`)) ?? {},
    error => {
      log.error('the counts of a follow list could not be loaded', error)
      stats.value = undefined
    },
  )

  async function loadStats() {
    if (!(await reloadStats()) || !isOwn.value) return
    const { following_count = 0, followers_count = 0 } = stats.value!
    auth.updateUserInfo({ following_count, followers_count })
  }

  onLoad(query => {
    type.value = query.type === 'followers' ? 'followers' : 'following'
    targetId.value = queryId(query.userId) || viewerId.value
    if (targetId.value) return void loadStats().then(() => list.reload())
    leaveLater('未找到用户信息', 1500)
  })
  onNewViewer(() => targetId.value && list.reload({ whole: true }))

  const FAILED = '操作失败，请稍后再试'
  const { isFollowBusy, toggleFollow } = useFollow({ follow: FAILED, unfollow: FAILED })

  onRelationChange(({ id, is_followed }) => {
    if (is_followed === undefined) return
    const entry = list.items.value.find(one => one.id === id)
    if (entry) entry.is_followed_by_viewer = is_followed
    list.change()
    if (!isOwn.value) return
    stats.value = { ...stats.value, following_count: toNumber(auth.userInfo?.following_count) }
    if (type.value === 'followers' && entry) entry.is_mutual_with_target = is_followed
    if (type.value === 'following' && !is_followed) list.remove(id)
    // They were let go and are followed again, on their own page.
    if (type.value === 'following' && is_followed && !entry) void list.refresh({ whole: true })
  })

  return {
    type,
    stats,
    viewerId,
    isOwn,
    list,
    isFollowBusy,
    refresh: () => Promise.all([loadStats(), list.refresh()]),
    switchType(next: ListType) {
      if (next === type.value) return
      type.value = next
      void list.reload({ clear: true })
    },
    toggle({ id, is_followed_by_viewer = false }: FollowListEntry) {
      if (mayAct('请先登录后再关注', 500)) void toggleFollow(id, is_followed_by_viewer)
    },
  }
}
