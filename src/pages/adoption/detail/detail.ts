import { computed, shallowRef } from 'vue'

import { bus, log, navigateTo, onLoad, onShow } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { offerActions, showAppToast } from '@/utils/device/feedback'
import { toNumber } from '@/utils/numbers'
import { onAppEvent } from '@/utils/page/events'
import { goBack } from '@/utils/page/leave'
import { useLoaded } from '@/utils/page/loaded'
import { onNewViewer } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { queryId, withQuery } from '@/utils/paths'
import { fieldsOf } from '@/utils/record'

import { deleteAdoptionPost, fetchAdoptionPost, saveAdoptionPost } from '../calls'
import { openAdoptionChat } from '../chat'
import { readChosenPlace } from '../chosen-place'
import { deletePostQuestion } from '../delete-post'
import { formatAdoptionDistance, normalizeCoordinates, resolveEffectiveLocation, resolvePostDistance } from '../distance'
import { isArchive } from '../post'
import { mayActOrSignIn } from '../sign-in-gate'
import { onceRefreshed } from '../viewer'

const INBOX = '/pages/adoption/inbox'

/** One animal that looks for a home, and what its visitor or its giver can do. */
export function useAdoptionDetail() {
  const auth = useAuthStore()
  let postId = 0
  const chosenPlace = shallowRef(readChosenPlace())
  const place = computed(() => resolveEffectiveLocation(chosenPlace.value, auth.userInfo?.ip_location))
  const viewer = onceRefreshed(
    () => auth.userInfo?.is_verified === undefined || !(chosenPlace.value || normalizeCoordinates(auth.userInfo.ip_location)),
  )

  const {
    value: post,
    state,
    reload,
  } = useLoaded(
    async () => (await Promise.all([fetchAdoptionPost(postId), viewer.ensure()]))[0],
    error => {
      log.error('the adoption post could not be loaded', error)
      void showAppToast({ title: '加载失败', type: 'error' })
    },
  )
  const archived = computed(() => Boolean(post.value && isArchive(post.value)))
  const distance = computed(() => (post.value ? formatAdoptionDistance(resolvePostDistance(post.value, place.value)) : ''))

  onLoad(({ id }) => {
    postId = queryId(id)
    void reload()
  })
  onShow(() => {
    chosenPlace.value = readChosenPlace()
    if (!chosenPlace.value && auth.userInfo && !auth.userInfo.ip_location) viewer.forget()
    void viewer.ensure()
  })
  onAppEvent(
    ['adoption:intention-submitted', 'adoption:post-edited'],
    change => String(fieldsOf(change).postId) === String(postId) && reload(),
  )

  // Only who is signed in learns whether the animal is their own, saved or applied for.
  onNewViewer(() => {
    if (!auth.userInfo && post.value) post.value = { ...post.value, is_owner: false, is_favorited: false, has_applied: false }
    void reload()
  })

  const { run: toggle } = useSubmit(() => saveAdoptionPost(postId, !post.value?.is_favorited), {
    done: answer => (isSavedAfter(answer) ? '已收藏' : '已取消收藏'),
    failed: '操作失败',
    follow(answer) {
      if (!post.value) return
      const { is_favorited: before = false, favorite_count } = post.value
      const saved = isSavedAfter(answer)
      post.value = {
        ...post.value,
        is_favorited: saved,
        favorite_count: Math.max(0, toNumber(favorite_count) + Number(saved) - Number(before)),
      }
    },
  })
  const isSavedAfter = (answer?: { favorited?: boolean }) => answer?.favorited ?? !post.value?.is_favorited

  const { run: deletePost } = useSubmit(() => deleteAdoptionPost(postId), {
    ask: () => deletePostQuestion(post.value),
    done: answer => (answer?.soft_deleted ? '已删除，归档已保留' : '已删除'),
    failed: '删除失败',
    follow: () => bus.emit('adoption:post-deleted', { postId }),
    leave: () => goBack('/pages/adoption/records?section=posts'),
    after: 180,
  })

  const openInbox = () => navigateTo(INBOX)
  const edit = () => navigateTo(withQuery('/pages/adoption/publish', { id: postId }))
  const apply = () => mayActOrSignIn() && navigateTo(withQuery('/pages/adoption/apply', { id: postId }))
  const report = () =>
    mayActOrSignIn() && navigateTo(withQuery('/pages/community/report', { targetType: 'adoption_post', postId, source: 'adoption_detail' }))

  /** The one thing to do next, by who looks. */
  const nextStep = computed((): { text: string; run?: () => unknown } => {
    if (!post.value?.is_owner) return post.value?.has_applied ? { text: '已提交意向' } : { text: '立即领养', run: apply }
    return toNumber(post.value.intention_count) ? { text: '查看领养意向', run: openInbox } : { text: '编辑领养信息', run: edit }
  })

  return {
    post,
    state,
    archived,
    distance,
    nextStep,
    reload,
    toggleFavorite: () => mayActOrSignIn() && toggle(),
    chat: () => mayActOrSignIn() && openAdoptionChat(post.value?.publisher?.id, post.value),

    openMenu: () =>
      offerActions(
        post.value?.is_owner
          ? [
              ['查看意向', openInbox],
              ['编辑信息', edit],
              ['删除信息', deletePost],
            ]
          : [['举报信息', report]],
      ),
  }
}
