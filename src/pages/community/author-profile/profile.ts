import { computed, ref } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { usePostFeed, type PostsAnswer } from '@/utils/community/post-feed'
import { errorText } from '@/utils/errors'
import { onAppEvent } from '@/utils/page/events'
import { goBack } from '@/utils/page/leave'
import { mayAct, onNewViewer } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { usePageTimers } from '@/utils/page/timers'
import { apiPath } from '@/utils/paths'
import { recordsOf, type Fields } from '@/utils/record'
import { blockUser, unblockUser } from '@/utils/user/blocks'
import { useFollow } from '@/utils/user/follow-button'
import type { FollowStats } from '@/utils/user/follows'
import { learnFrom, readAuthorQuery, type Author } from '@/utils/user/profile'
import { onRelationChange } from '@/utils/user/relation'

const PAGE_SIZE = 10
const FAILURE_SHOWS = 1200

interface StatsAnswer extends FollowStats {
  liked_count?: number
  user?: Fields
}

/** One user as another sees them, with their posts. */
export function useAuthorProfile() {
  const auth = useAuthStore()
  const timers = usePageTimers()
  const author = ref<Author>(readAuthorQuery({}))
  const isBlocked = ref(false)
  /** How often the viewer has followed or blocked them: what was asked before says nothing of it. */
  let decisions = 0
  /** Only the first load shows the phone's own indicator. */
  let loadedOnce = false

  const feed = usePostFeed({
    load: loadPosts,
    firstFailure: { text: '加载失败，请稍后重试', ownWords: true, type: 'warning' },
    dropsBlocked: false,
  })
  const learn = (patch: Partial<Author>) => (author.value = { ...author.value, ...patch })

  async function loadPosts(page: number): Promise<PostsAnswer> {
    const showLoading = !loadedOnce
    loadedOnce = true
    const asked = decisions
    try {
      const query = { page, limit: PAGE_SIZE }
      const answer = await apiClient.get<PostsAnswer>(apiPath`/community/users/${author.value.id}/posts`, query, showLoading)
      const posts = recordsOf<NonNullable<PostsAnswer['posts']>[number]>(answer?.posts)
      const writer = posts.find(post => post.author)?.author
      if (writer) learn(learnFrom({ ...writer }))
      if (asked === decisions) {
        learn({ is_followed: writer?.is_followed ?? author.value.is_followed })
        isBlocked.value = writer?.is_blocked ?? isBlocked.value
      }
      return { ...answer, posts: posts.map(post => ({ ...post, author: { ...asPostAuthor(), ...post.author } })) }
    } catch (error) {
      if (page === 1 && errorText(error, '').includes('拉黑')) timers.after(FAILURE_SHOWS, () => void goBack())
      throw error
    }
  }

  /** For posts that don't say who wrote them. */
  function asPostAuthor() {
    const { id, nickname, avatar, is_vip, is_followed, ip_location } = author.value
    return { id, nickname, avatar, is_vip, is_followed, ip_location, is_blocked: isBlocked.value }
  }

  async function fetchAuthorStats(): Promise<void> {
    const asked = decisions
    try {
      const stats = await apiClient.get<StatsAnswer>(apiPath`/user/${author.value.id}/follow-stats`)
      if (asked !== decisions) return await fetchAuthorStats()
      if (!stats) return
      learn({
        ...learnFrom(stats.user ?? {}),
        followers_count: Number(stats.followers_count) || 0,
        following_count: Number(stats.following_count) || 0,
        liked_count: Number(stats.liked_count ?? author.value.liked_count) || 0,
        is_followed: Boolean(stats.is_followed_by_viewer),
      })
    } catch (error) {
      log.error('获取关注数据失败:', error)
    }
  }

  async function fetchBlockStatus() {
    if (!auth.token && !auth.userInfo) return void (isBlocked.value = false)
    const asked = decisions
    const status = await apiClient
      .get<{ is_blocked?: boolean }>(apiPath`/user/blocks/${author.value.id}/status`)
      .catch((error: unknown) => log.warn('获取拉黑状态失败:', error))
    if (asked === decisions) isBlocked.value = Boolean(status?.is_blocked)
  }

  const refreshAuthor = () => Promise.all([fetchAuthorStats(), fetchBlockStatus()])
  onAppEvent('diaryPublished', () => author.value.id && refreshAuthor())
  onNewViewer(() => author.value.id && refreshAuthor())

  function loadAll() {
    void refreshAuthor()
    return feed.reload()
  }

  onRelationChange(({ id, is_followed = author.value.is_followed, is_blocked = isBlocked.value }) => {
    if (id !== author.value.id) return
    decisions += 1
    isBlocked.value = is_blocked
    const change = Number(Boolean(is_followed)) - Number(Boolean(author.value.is_followed))
    learn({ is_followed, followers_count: Math.max(0, author.value.followers_count + change) })
  })

  const { toggleFollow, followBusy } = useFollow()

  const blockTitle = (block: boolean) => (block ? '拉黑' : '取消拉黑')
  const { run: setBlocked } = useSubmit((block: boolean) => (block ? blockUser : unblockUser)(author.value.id), {
    ask: block => ({
      title: blockTitle(block),
      content: block ? '拉黑后将不再看到对方的分享和评论。' : '取消拉黑后，对方将重新出现在你的社区内容中。',
    }),
    done: (_, block) => `已${blockTitle(block)}`,
    failed: (error, block) => errorText(error, `${blockTitle(block)}失败`),
    logged: 'a block from a profile was not taken',
    follow(_, block) {
      // The posts had left with the block.
      if (!block && !feed.posts.value.length) void feed.reload()
      if (block) timers.after(500, () => void goBack())
    },
  })

  const showActions = computed(() => Boolean(author.value.id) && Number(auth.userInfo?.id) !== author.value.id)

  return {
    author,
    isBlocked,
    feed: {
      ...feed,
      reload: loadAll,
      listeners: {
        ...feed.listeners,
        openAuthor() {},
      },
    },
    begin(query: Record<string, string>) {
      author.value = readAuthorQuery(query)
      if (author.value.id) void loadAll()
      return author.value.id
    },
    refresh: () => Promise.all([refreshAuthor(), feed.refresh()]),
    showActions,
    showFollow: computed(() => showActions.value && !isBlocked.value),
    followBusy,
    toggleFollow: () => mayAct() && toggleFollow(author.value.id, Boolean(author.value.is_followed)),
    blockTitle,
    setBlocked: (block: boolean) => mayAct() && setBlocked(block),
  }
}
