import { computed, ref } from 'vue'

import { log, onUnload, usePage } from '@/phone'
import { useCommunityStore } from '@/stores/community'
import { usePetAlbumStore, type PublishDraft } from '@/stores/pet-album'
import { apiClient } from '@/utils/api/client'
import type { CommunityPost } from '@/utils/community/post'
import { getDetachedTopics } from '@/utils/community/topic'
import { errorText } from '@/utils/errors'
import { toPositiveId } from '@/utils/ids'
import { useLeaveLater } from '@/utils/page/leave'
import { requireSignIn } from '@/utils/page/sign-in'
import { apiPath, queryId, safeDecode } from '@/utils/paths'
import { fieldsOf } from '@/utils/record'

import { resolveVisibility } from '../post-form/entry'
import { useLinkedPet } from '../post-form/pet'
import { usePostPhotos } from '../post-form/photos'
import { normalizePollForForm } from '../post-form/poll'
import { usePollForm } from '../post-form/poll-form'
import { cacheCommunityDestination, cacheDiaryDestination, clearCachedDestination, readCachedDestinationPreference } from './preference'
import { normalizeTopicList, useTopics } from './topics'

const PLACEHOLDER = '分享你家宝贝的日常～今天它又做了什么有趣的事？'
const FAILURE_SHOWS = 800

/** What the publish page is about: a new post, with or without a draft, or one that is changed. */
export function usePublishForm() {
  const leaveLater = useLeaveLater()

  const editPostId = ref(0)
  const isEdit = ref(false)
  const fromDetail = ref(false)
  const entryLoading = ref(false)

  const content = ref('')
  const contentPlaceholder = ref(PLACEHOLDER)
  const communityId = ref<number | null>(null)
  const visibility = ref<'public' | 'private'>('public')
  const photos = usePostPhotos()
  /** New photos join the pet album, unless that was switched off in the quick sheet. */
  const syncToAlbum = ref(true)
  const topics = useTopics()
  const pollForm = usePollForm(() => canEditPoll.value)
  const { poll } = pollForm
  const { linkedPet, petLabel, pickedPetId, beginWith, beginWithSelectedPet, takeSelectedPet } = useLinkedPet()

  const isDiaryPost = computed(() => visibility.value === 'private')
  /** Set by the destination: not every community takes polls. */
  const canEditPoll = ref(false)

  const createSnapshot = () =>
    JSON.stringify([
      content.value,
      photos.photos.value.map(({ src }) => src),
      topics.topics.value,
      visibility.value,
      poll.value,
      communityId.value,
      pickedPetId.value,
    ])
  const initialSnapshot = ref(createSnapshot())
  const captureInitialSnapshot = () => (initialSnapshot.value = createSnapshot())

  function applyDraft(draft: PublishDraft | null) {
    const given = fieldsOf(draft)
    contentPlaceholder.value = draft?.contentPlaceholder || PLACEHOLDER
    content.value = typeof draft?.content === 'string' ? draft.content : ''
    photos.begin(draft ?? {})
    syncToAlbum.value = draft?.syncToAlbum !== false
    topics.topics.value = normalizeTopicList(draft?.topics)
    communityId.value = toPositiveId(given.community_id || given.communityId)
    visibility.value = resolveVisibility(given.visibility || 'public')
    poll.value = normalizePollForForm(draft?.poll)
    settleDestination(given)
    if (draft) beginWith(draft.pet)
    else beginWithSelectedPet()
  }

  /** A draft that names a destination is remembered; without one the last destination serves again. */
  function settleDestination(draft: object) {
    if (['visibility', 'community_id', 'communityId'].some(key => key in draft)) {
      if (communityId.value) cacheCommunityDestination(communityId.value)
      else if (isDiaryPost.value) cacheDiaryDestination()
      else clearCachedDestination()
      return
    }
    const last = readCachedDestinationPreference()
    if (last?.type === 'diary') {
      visibility.value = 'private'
      communityId.value = null
      poll.value = null
    }
    if (last?.type === 'community') {
      visibility.value = 'public'
      communityId.value = last.communityId
    }
  }

  function applyPost(post: CommunityPost) {
    content.value = post.content || ''
    photos.begin({ images: post.images })
    const linked = Array.isArray(post.topics) ? post.topics : []
    // Those that the text names are found in it again, so the others come first: the list takes only a few.
    topics.topics.value = normalizeTopicList([...getDetachedTopics(post.content, linked), ...linked])
    communityId.value = toPositiveId(post.community_id || post.community?.id)
    if (post.community) useCommunityStore().setCommunity(post.community)
    visibility.value = resolveVisibility('visibility' in post ? post.visibility : post.is_public)
    poll.value = normalizePollForForm(post.poll)
    beginWith(post.pet)
  }

  let left = false
  onUnload(() => (left = true))

  async function loadPost() {
    entryLoading.value = true
    try {
      const answer = await apiClient.get<{ post?: CommunityPost }>(apiPath`/community/posts/${editPostId.value}`)
      if (left) return
      if (!answer?.post?.id) throw new Error('POST_NOT_FOUND')
      applyPost(answer.post)
      captureInitialSnapshot()
    } catch (error) {
      log.error('加载待编辑分享失败:', error)
      leaveLater(errorText(error, '加载待编辑分享失败'), FAILURE_SHOWS, 'error')
    } finally {
      entryLoading.value = false
    }
  }

  async function initializeEntry(query: Record<string, string>) {
    isEdit.value = query.mode === 'edit'
    fromDetail.value = safeDecode(query.from) === 'detail'
    editPostId.value = isEdit.value ? queryId(query.id) : 0
    if (!isEdit.value) {
      const draft = usePetAlbumStore().consumePublishDraft()
      applyDraft(draft)
      // What was written in the quick sheet is nowhere else, so it counts as unsaved.
      if (!draft || safeDecode(query.from) !== 'quickSheet') captureInitialSnapshot()
    } else if (editPostId.value) await loadPost()
    else leaveLater('未找到可编辑的分享', FAILURE_SHOWS)
  }

  return {
    isEdit,
    editPostId,
    fromDetail,
    entryLoading,
    content,
    contentPlaceholder,
    communityId,
    visibility,
    isDiaryPost,
    photos,
    syncToAlbum,
    topics,
    pollForm,
    poll,
    canEditPoll,
    linkedPet,
    petLabel,
    takeSelectedPet,
    captureInitialSnapshot,
    hasUnsavedChanges: computed(() => initialSnapshot.value !== createSnapshot()),

    /** Runs once the form is filled; a guest signs in first. */
    onEntry(run: () => unknown) {
      const { query } = usePage()
      let entered = false
      requireSignIn(async () => {
        if (entered) return
        entered = true
        await initializeEntry(query)
        run()
      })
    },
  }
}

export type PublishForm = ReturnType<typeof usePublishForm>
