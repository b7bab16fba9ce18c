import { computed, ref } from 'vue'

import { log, onShow } from '@/phone'
import { useAuthStore, type UserInfo } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import type { CommunityPost, PostAuthor } from '@/utils/community/post'
import { isMember } from '@/utils/community/post-display'
import { usePostFeed, type PostsAnswer } from '@/utils/community/post-feed'
import { showAppToast } from '@/utils/device/feedback'
import { onAppEvent } from '@/utils/page/events'
import { pagesLeft } from '@/utils/page/paged-list'
import { requireSignIn } from '@/utils/page/sign-in'
import { apiPath } from '@/utils/paths'
import { fetchPets } from '@/utils/pet/pets'
import { petTab } from '@/utils/pet/profile'
import { fieldsOf, recordsOf } from '@/utils/record'
import { firstText, trimmed } from '@/utils/text'
import { refreshUserInfo } from '@/utils/user/own-record'
import { learnFrom, normalizeReputationValue, readAuthorQuery, type Author } from '@/utils/user/profile'

export const ALL_PETS = 'all'

const countOf = (user: UserInfo, ...names: string[]) => names.map(name => Number(user[name]) || 0).find(Boolean) ?? 0
const isShown = ({ status, deleted_at }: CommunityPost) => status !== 0 && !deleted_at

function asAuthor(user: UserInfo): Author {
  return {
    ...readAuthorQuery({}),
    ...learnFrom(user),
    id: Number(user.id) || 0,
    background: firstText(user.background, user.background_url, user.cover),
    intro: firstText(user.intro, user.bio, user.signature),
    level_name: trimmed(fieldsOf(user.level_info).level_name),
    is_vip: isMember({ ...user, is_vip: user.is_vip ?? user.isVip } as PostAuthor),
    community_reputation: normalizeReputationValue(user),
    followers_count: countOf(user, 'followers_count'),
    following_count: countOf(user, 'following_count'),
    liked_count: countOf(user, 'liked_count', 'like_count', 'likes_count', 'total_likes'),
  }
}

/** The signed-in user's own page: who they are, and their posts by pet. */
export function useOwnHome() {
  const auth = useAuthStore()
  const petId = ref<string>()
  const author = computed(() => asAuthor(auth.userInfo ?? {}))
  const pets = computed(() => [{ key: ALL_PETS, label: '全部' }, ...auth.petList.map(petTab)])

  const posts = usePostFeed({
    async load(page): Promise<PostsAnswer> {
      const { id, nickname, avatar } = author.value
      if (!id) return {}
      const query = { page, limit: 10, ...(petId.value !== ALL_PETS && { pet_id: petId.value }) }
      const answer = await apiClient.get<PostsAnswer>(apiPath`/community/users/${id}/posts`, query)
      const found = recordsOf<CommunityPost>(answer?.posts).filter(isShown)
      return { ...answer, posts: found.map(post => ({ ...post, author: post.author ?? { id, nickname, avatar } })) }
    },
    hasMore: pagesLeft,
    firstFailure: { text: '加载失败，请重试' },
    quietWhenTold: false,
  })
  // Its author is who this page is about.
  const feed = { ...posts, listeners: { ...posts.listeners, openAuthor() {} } }

  async function loadUser() {
    try {
      await refreshUserInfo()
    } catch (error) {
      log.error('the own profile could not be loaded', error)
      if (!fieldsOf(error).handled) void showAppToast({ title: '获取用户信息失败', type: 'error', icon: 'none' })
    }
  }

  async function loadPets() {
    if (!auth.userInfo?.id || auth.petList.length) return
    try {
      auth.setPetList(await fetchPets())
    } catch (error) {
      log.error('加载宠物列表失败:', error)
    }
  }

  requireSignIn(
    async () => {
      const user = loadUser()
      await loadPets()
      petId.value ??= String(auth.selectedPet?.id ?? auth.petList[0]?.id ?? ALL_PETS)
      await Promise.all([user, feed.reload()])
    },
    { once: true },
  )
  onShow(loadPets)
  onAppEvent('diaryPublished', loadUser)

  return {
    author,
    pets,
    petId,
    feed,
    refresh: () => Promise.all([loadUser(), feed.refresh()]),
    choosePet(key: string) {
      if (key === petId.value) return
      petId.value = key
      void feed.reload({ clear: true })
    },
  }
}
