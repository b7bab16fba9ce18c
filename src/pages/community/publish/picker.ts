import { computed, ref, watchEffect } from 'vue'

import { log } from '@/phone'
import { isCommunityJoined, isDefaultCommunity, useCommunityStore } from '@/stores/community'
import type { CommunityGroup } from '@/utils/community/groups'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { onAppEvent } from '@/utils/page/events'
import { useSubmit } from '@/utils/page/submit'

import { DIARY_DESTINATION, isDiary, searchDestinations, type Destination } from './destination'
import type { PublishForm } from './form'
import { cacheCommunityDestination, cacheDiaryDestination } from './preference'

const LISTED = 30

type Sheet = '' | 'topic' | 'community' | 'communityDetail'

/** Where the post goes: the diary or one community, and the sheets in which that is chosen. */
export function useDestination({ communityId, visibility, isDiaryPost, isEdit, poll, canEditPoll }: PublishForm) {
  const store = useCommunityStore()
  const activeSheet = ref<Sheet>('')
  const communitySearchKeyword = ref('')
  const detailId = ref<Destination['id']>()
  const rulesExpanded = ref(false)

  const selectedCommunity = computed(() => {
    const known = store.communityMap[communityId.value ?? 0]
    return known && !isDefaultCommunity(known) ? known : null
  })
  const selectedDestination = computed((): Destination | null => (isDiaryPost.value ? DIARY_DESTINATION : selectedCommunity.value))
  /** As the store knows it: more comes with its own page's answer, and a join changes it. */
  const communityDetailTarget = computed((): Destination | null =>
    detailId.value === DIARY_DESTINATION.id ? DIARY_DESTINATION : (store.communityMap[detailId.value ?? 0] ?? null),
  )
  const isContentTypeAllowed = (type: string) => isDiaryPost.value || Boolean(selectedCommunity.value?.allowed_post_types.includes(type))
  watchEffect(() => (canEditPoll.value = !isEdit.value && !isDiaryPost.value && isContentTypeAllowed('poll')))

  async function ensureCommunities() {
    await store.ensureCommunities(store.communitiesError !== null, LISTED)
    // The list tells nothing of a community's rules, and may lack the remembered one.
    if (!communityId.value || isDiaryPost.value || selectedCommunity.value?.rules) return
    await store
      .fetchCommunityDetail(communityId.value, { silentError: true })
      .catch((error: unknown) => log.error('加载已选社区详情失败:', error))
  }
  onAppEvent('auth:logged-in', ensureCommunities)

  const communitiesState = computed(() => {
    if (store.communitiesLoading) return 'loading'
    return store.communitiesError ? 'failed' : 'ready'
  })
  const found = computed(() => searchDestinations(store.communityOptions, communitySearchKeyword.value))

  function openCommunitySheet() {
    void ensureCommunities()
    communitySearchKeyword.value = ''
    activeSheet.value = 'community'
  }

  async function openDestinationDetail(target: Destination) {
    detailId.value = target.id
    activeSheet.value = 'communityDetail'
    if (isDiary(target)) return
    await store.fetchCommunityDetail(target.id, { silentError: true }).catch((error: unknown) => log.error('加载社区详情失败:', error))
  }

  const {
    run: join,
    busy: joining,
    isBusy: isJoining,
  } = useSubmit(({ id }: CommunityGroup, _toPublish: boolean) => store.joinCommunity(id), {
    done: (_, { name }, toPublish) => (toPublish ? '' : `已加入「${name}」`),
    failed: error => errorText(error, '加入社区失败'),
    logged: '加入社区失败:',
  })

  async function confirmDestinationSelection() {
    const target = communityDetailTarget.value
    if (!target) return
    if (isDiary(target)) return chooseDiary()
    if (joining.value) return
    if (!isCommunityJoined(target) && !(await join(target, true))) return
    // Joining takes a while: whoever has moved on meanwhile has chosen otherwise.
    if (activeSheet.value === 'communityDetail' && detailId.value === target.id) chooseCommunity(target.id)
  }

  function chooseDiary() {
    visibility.value = 'private'
    communityId.value = null
    cacheDiaryDestination()
    settle('养宠日记暂不支持投票', false)
  }

  function chooseCommunity(id: number) {
    visibility.value = 'public'
    communityId.value = id
    cacheCommunityDestination(id)
    settle('该社区暂不支持投票帖', isContentTypeAllowed('poll'))
  }

  function settle(noPolls: string, takesPolls: boolean) {
    if (poll.value && !takesPolls) {
      poll.value = null
      void showAppToast({ title: noPolls, type: 'warning' })
    }
    rulesExpanded.value = false
    activeSheet.value = ''
  }

  return {
    activeSheet,
    communitySearchKeyword,
    communityDetailTarget,
    rulesExpanded,
    selectedCommunity,
    selectedDestination,
    isContentTypeAllowed,
    ensureCommunities,
    communitiesState,
    showDiaryDestination: computed(() => found.value.showDiary),
    joinedCommunityOptions: computed(() => found.value.communities.filter(isCommunityJoined)),
    discoverCommunityOptions: computed(() => found.value.communities.filter(one => !isCommunityJoined(one))),
    openCommunitySheet,
    openDestinationDetail,
    backToCommunityPicker: () => (activeSheet.value = 'community'),
    joinCommunityOnly: (community: CommunityGroup) => joining.value || join(community, false),
    isJoining,
    confirmDestinationSelection,
  }
}
