import { defineStore } from 'pinia'
import { computed, ref } from 'vue'

import { bus, log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import {
  isDefaultCommunity,
  normalizeCommunity,
  normalizeTopic,
  normalizeTopics,
  type CommunityGroup,
  type CommunityMembership,
} from '@/utils/community/groups'
import { tellCommunityChange } from '@/utils/community/post-changes'
import type { CommunityTopic } from '@/utils/community/topic'
import { latestRun } from '@/utils/latest'
import { apiPath } from '@/utils/paths'
import { recordsOf, type Fields } from '@/utils/record'

import { useAuthStore } from './auth'

export { isCommunityJoined, isDefaultCommunity } from '@/utils/community/groups'

type Id = number | string

interface ListOptions {
  force?: boolean
  limit?: number | string
}

/** These load beside what the user does: a dialog would be in the way. */
const QUIET = { silentError: true }
const TOPICS = 10
const COMMUNITIES = 20

const limitOf = (value: unknown, usual: number, most: number) => Math.min(most, Math.max(1, Number.parseInt(String(value), 10) || usual))

/** The hot topics, and the communities with the viewer's membership. */
export const useCommunityStore = defineStore('community', () => {
  const hotTopics = ref<CommunityTopic[]>([])
  const hotTopicsLoaded = ref(false)
  const hotTopicsLoading = ref(false)
  const hotTopicsError = ref<unknown>(null)
  const hotTopicsLimit = ref(TOPICS)

  const communities = ref<CommunityGroup[]>([])
  const communitiesLoaded = ref(false)
  const communitiesLoading = ref(false)
  const communitiesError = ref<unknown>(null)
  /** Every community that was seen, by its id. */
  const communityMap = ref<Record<number, CommunityGroup>>({})
  const lists = latestRun()
  let listedFor: unknown

  /** The memberships are those of whoever asked. */
  function forgetCommunities() {
    lists.cancel()
    communities.value = []
    communityMap.value = {}
    communitiesLoaded.value = false
    communitiesLoading.value = false
  }
  bus.on('auth:logged-out', forgetCommunities)
  // A session that is restored at the start belongs to the user whom the phone remembers; nobody else is known by then.
  bus.on('auth:logged-in', () => {
    const user = useAuthStore().userInfo?.id
    if (!user || user !== listedFor) forgetCommunities()
  })

  /** Never fails: what is held stays when the backend has nothing new. */
  async function fetchHotTopics({ force, limit: wanted }: ListOptions = {}): Promise<CommunityTopic[]> {
    const limit = limitOf(wanted, hotTopicsLimit.value, 30)
    if (hotTopicsLoading.value) return hotTopics.value
    if (hotTopicsLoaded.value && force !== true && limit <= hotTopics.value.length) return hotTopics.value.slice(0, limit)
    hotTopicsLoading.value = true
    hotTopicsError.value = null
    try {
      const answer = await apiClient.get<{ topics?: unknown }>('/community/topics/hot', { limit }, false, QUIET)
      hotTopics.value = normalizeTopics(answer?.topics)
      hotTopicsLimit.value = limit
    } catch (error) {
      log.error('加载热门话题失败:', error)
      hotTopicsError.value = error
    } finally {
      hotTopicsLoaded.value = true
      hotTopicsLoading.value = false
    }
    return hotTopics.value
  }

  async function ensureHotTopics(force = false, limit = hotTopicsLimit.value || TOPICS): Promise<CommunityTopic[]> {
    if (!hotTopicsLoaded.value || force || hotTopics.value.length < limit) await fetchHotTopics({ force, limit })
    return hotTopics.value.slice(0, limit)
  }

  async function searchTopics(keyword = '', limit = TOPICS): Promise<CommunityTopic[]> {
    const answer = await apiClient.get<{ topics?: unknown }>('/community/topics/suggest', { keyword, limit }, false, QUIET)
    return normalizeTopics(answer?.topics)
  }

  async function fetchTopicDetail(id?: Id | null): Promise<CommunityTopic | null> {
    if (!id) return null
    const answer = await apiClient.get<{ topic?: unknown }>(apiPath`/community/topics/${id}`)
    return normalizeTopic(answer?.topic)
  }

  /** Keeps what is known of it; a post names only a few fields of its community. */
  function setCommunity(raw: unknown): CommunityGroup | null {
    const known = communityMap.value[Number((raw as CommunityGroup | null)?.id)]
    const community = normalizeCommunity(raw, known)
    if (!community) return null
    communityMap.value = { ...communityMap.value, [community.id]: community }
    if (isDefaultCommunity(community)) return community
    const listed = communities.value.some(({ id }) => id === community.id)
    communities.value = listed
      ? communities.value.map(one => (one.id === community.id ? community : one))
      : [community, ...communities.value]
    return community
  }

  /** Never fails, like the topics. */
  async function fetchCommunities({ force, limit: wanted, sort = 'hot' }: ListOptions & { sort?: string } = {}): Promise<CommunityGroup[]> {
    const limit = limitOf(wanted, COMMUNITIES, 50)
    if (communitiesLoading.value) return communities.value
    if (communitiesLoaded.value && force !== true && communities.value.length) return communities.value.slice(0, limit)
    const isLatest = lists.begin()
    listedFor = useAuthStore().userInfo?.id
    communitiesLoading.value = true
    communitiesError.value = null
    let failure: unknown = null
    const answer = await apiClient
      .get<{ communities?: unknown; items?: unknown }>('/community/communities', { page: 1, limit, sort }, false, QUIET)
      .catch((error: unknown) => {
        log.error('加载社区列表失败:', error)
        failure = error
      })
    if (!isLatest()) return communities.value
    if (failure) communitiesError.value = failure
    else {
      communities.value = recordsOf(answer?.communities ?? answer?.items)
        .map(one => normalizeCommunity(one))
        .filter(one => one !== null)
      communityMap.value = Object.fromEntries(communities.value.map(one => [one.id, one]))
    }
    communitiesLoaded.value = true
    communitiesLoading.value = false
    return communities.value
  }

  async function ensureCommunities(force = false, limit = COMMUNITIES): Promise<CommunityGroup[]> {
    if (!communitiesLoaded.value || force || !communities.value.length) await fetchCommunities({ force, limit })
    return communities.value.slice(0, limit)
  }

  /** How often the viewer has joined or left: what was asked before doesn't know of it. */
  let memberships = 0

  async function fetchCommunityDetail(id?: Id | null, options = {}): Promise<CommunityGroup | null> {
    if (!id) return null
    const before = memberships
    const answer = await apiClient.get<{ community?: Fields }>(apiPath`/community/communities/${id}`, {}, false, options)
    if (before !== memberships) return fetchCommunityDetail(id, options)
    if (!answer?.community) return null
    // The whole record: without a membership in it the viewer has none.
    const { viewerMembership = null } = answer.community
    return setCommunity({ viewer_membership: viewerMembership, ...answer.community })
  }

  /** The open pages hear of it, also for a community that isn't kept here. */
  function changeMembership(id: number, viewer_membership: CommunityMembership | null, known?: Partial<CommunityGroup>) {
    memberships += 1
    const community = known ? setCommunity({ ...known, viewer_membership }) : null
    tellCommunityChange(community ?? { id, viewer_membership })
    return community
  }

  async function joinCommunity(id?: Id | null): Promise<CommunityGroup | null> {
    if (!id) return null
    const answer = await apiClient.post<{ community?: Partial<CommunityGroup>; membership?: CommunityMembership }>(
      apiPath`/community/communities/${id}/members`,
      {},
      true,
    )
    const community = answer?.community ?? communityMap.value[Number(id)]
    const membership = answer?.membership ?? community?.viewer_membership ?? { community_id: Number(id), status: 'active', role: 'member' }
    return changeMembership(Number(id), membership, community) ?? (answer as CommunityGroup)
  }

  async function leaveCommunity(id?: Id | null): Promise<CommunityGroup | null> {
    if (!id) return null
    const answer = await apiClient.del<CommunityGroup>(apiPath`/community/communities/${id}/members`, {}, true)
    return changeMembership(Number(id), null, communityMap.value[Number(id)]) ?? answer
  }

  return {
    hotTopics,
    hotTopicsLoaded,
    hotTopicsLoading,
    hotTopicsError,
    hotTopicsLimit,
    communities,
    communitiesLoaded,
    communitiesLoading,
    communitiesError,
    communityMap,
    hotTopicOptions: computed(() => hotTopics.value),
    communityOptions: computed(() => communities.value.filter(one => !isDefaultCommunity(one))),
    joinedCommunities: computed(() => communities.value.filter(one => one.viewer_membership)),
    fetchHotTopics,
    ensureHotTopics,
    searchTopics,
    fetchTopicDetail,
    setCommunity,
    fetchCommunities,
    ensureCommunities,
    fetchCommunityDetail,
    joinCommunity,
    leaveCommunity,
  }
})
