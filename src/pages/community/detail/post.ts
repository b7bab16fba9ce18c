import { computed, reactive, watch } from 'vue'

import { usePollVotes } from '@/components/community/poll-votes'
import { usePostMenu } from '@/components/community/post-menu'
import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { isCommunityJoined, isDefaultCommunity, useCommunityStore } from '@/stores/community'
import { apiClient } from '@/utils/api/client'
import { readPost, type CommunityPost, type PostCommunity } from '@/utils/community/post'
import { followPostChanges, onPostDeleted, tellPostChange, tellPostDeleted } from '@/utils/community/post-changes'
import { emitDiaryPublished } from '@/utils/community/published'
import { useReactions } from '@/utils/community/reactions'
import { showAppToast } from '@/utils/device/feedback'
import { errorText, wasRefused } from '@/utils/errors'
import { toPositiveId } from '@/utils/ids'
import { onAppEvent } from '@/utils/page/events'
import { goBack } from '@/utils/page/leave'
import { useLoaded } from '@/utils/page/loaded'
import { mayAct, onNewViewer } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { usePageTimers } from '@/utils/page/timers'
import { apiPath } from '@/utils/paths'
import { fieldsOf } from '@/utils/record'
import { useFollow } from '@/utils/user/follow-button'
import { onRelationChange } from '@/utils/user/relation'

const FAILURE_SHOWS = 1500
const BEFORE_SIGN_IN = 500

/** One post, and what its readers and its writer can do with it. */
export function usePostDetail(postId: string) {
  const auth = useAuthStore()
  const store = useCommunityStore()
  const timers = usePageTimers()
  let deleted = false

  const {
    value: loaded,
    state,
    reload: loadPostDetail,
  } = useLoaded(
    async () => {
      const answer = await apiClient.get<{ post?: CommunityPost }>(apiPath`/community/posts/${postId}`)
      if (answer?.post?.community) store.setCommunity(answer.post.community)
      return { post: answer?.post && reactive(readPost(answer.post)) }
    },
    error => {
      log.error('a post failed to load', error)
      void showAppToast({ title: errorText(error, '加载分享详情失败'), type: 'error' })
      // A cut network says nothing of the post itself.
      if (!wasRefused(error)) return
      const wasShown = post.value !== undefined
      loaded.value = { post: undefined }
      // Its writer has signed out, and may come back.
      if (wasShown) return
      // A list may still show it.
      if (fieldsOf(error).statusCode === 404) tellPostDeleted(Number(postId))
      timers.after(FAILURE_SHOWS, () => void goBack())
    },
  )
  const post = computed(() => loaded.value?.post)
  onNewViewer(() => loaded.value && loadPostDetail())
  onRelationChange(({ is_blocked }) => is_blocked !== undefined && post.value && loadPostDetail({ quiet: true }))
  const held = () => (post.value ? [post.value] : [])
  followPostChanges(held, () => (loaded.value = { post: post.value }))
  // A list that was loaded before doesn't know how its review went, nor what was said since.
  watch(post, read => read && tellPostChange({ id: read.id, audit_status: read.audit_status, comment_count: read.comment_count }))

  onPostDeleted(id => {
    if (id !== post.value?.id) return
    deleted = true
    timers.after(400, () => void goBack())
  })
  onAppEvent('diaryPublished', payload => {
    if (!deleted && toPositiveId(fieldsOf(payload).postId) === Number(postId)) void loadPostDetail()
  })

  const { shared, openMenu } = usePostMenu(
    held,
    {
      deleted: () => emitDiaryPublished(postId),
      blockChanged: ({ blocked }) => blocked && timers.after(500, () => void goBack()),
      failed() {},
    },
    { from: 'detail' },
  )

  const react = useReactions({
    onFailure: error => void showAppToast({ title: errorText(error, '操作失败，请稍后重试'), type: 'error' }),
  })
  const { isVoting, vote } = usePollVotes(held)

  const { toggleFollow: follow, followBusy } = useFollow()
  const isOwn = computed(() => Boolean(auth.userInfo?.id) && Number(auth.userInfo?.id) === Number(post.value?.author?.id))
  const showFollow = computed(() => Boolean(post.value?.author) && !isOwn.value && !post.value?.author?.is_blocked)

  function toggleFollow() {
    if (!mayAct('请先登录后再关注', BEFORE_SIGN_IN)) return
    const author = post.value?.author
    if (author?.id && !isOwn.value) void follow(author.id, Boolean(author.is_followed))
  }

  const canJoinCommunity = computed(() => {
    const community = post.value?.community
    return Boolean(community?.id) && !isDefaultCommunity(community) && !isCommunityJoined(community) && community?.type !== 'private'
  })
  const { run: join, busy: communityJoining } = useSubmit((community: PostCommunity) => store.joinCommunity(community.id), {
    done: (_, { name }) => `已加入「${name || '社区'}」`,
    failed: error => errorText(error, '加入社区失败'),
    logged: 'a community could not be joined',
  })

  return {
    post,
    state,
    loadPostDetail,
    shared,
    openMenu,
    react,
    isVoting,
    vote,
    showFollow,
    followBusy,
    toggleFollow,
    canJoinCommunity,
    communityJoining,
    joinCommunity: () => mayAct() && canJoinCommunity.value && join(post.value!.community!),
  }
}
