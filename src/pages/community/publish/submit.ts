import { computed, ref } from 'vue'

import { navigateTo, redirectTo } from '@/phone'
import { usePetAlbumStore } from '@/stores/pet-album'
import { apiClient } from '@/utils/api/client'
import { emitDiaryPublished } from '@/utils/community/published'
import { goBack } from '@/utils/page/leave'
import { openPage } from '@/utils/page/navigation'
import { useSubmit } from '@/utils/page/submit'
import { apiPath, withQuery } from '@/utils/paths'
import { trackEvent } from '@/utils/tracker'

import { generateTitle, isReadyToSend } from '../publishing/entry'
import { getNormalizedPollPayload } from '../publishing/poll'
import type { CommunityPostPayload, SavedPost } from '../publishing/records'
import type { PublishForm } from './form'
import type { useDestination } from './picker'

/** Sends the post or the diary entry, and leaves the page. */
export function usePublish(form: PublishForm, { selectedCommunity, isContentTypeAllowed }: ReturnType<typeof useDestination>) {
  const { content, photos, poll, isEdit, editPostId, isDiaryPost } = form
  const isComplete = (images: number) => isReadyToSend({ content: content.value, images, poll: poll.value, editing: isEdit.value })
  const contentType = computed(() => (poll.value ? 'poll' : photos.photos.value.length ? 'image' : 'text'))
  const canSubmit = computed(
    () =>
      (isDiaryPost.value || Boolean(selectedCommunity.value)) &&
      isContentTypeAllowed(contentType.value) &&
      isComplete(photos.photos.value.length),
  )

  function buildPayload(images: string[]): CommunityPostPayload {
    const votes = isEdit.value ? null : getNormalizedPollPayload(poll.value)
    const text = content.value.trim()
    return {
      title: generateTitle(text || votes?.question || ''),
      content: text,
      images,
      pet_id: form.linkedPet.value?.id ?? null,
      visibility: isDiaryPost.value ? 'private' : 'public',
      topics: form.topics.topics.value.map(name => ({ name })),
      album_photo_ids: photos.albumPhotoIds(),
      ...(!isDiaryPost.value && { community_id: form.communityId.value }),
      ...(votes && { poll: votes }),
      ...(!form.syncToAlbum.value && { sync_to_album: false }),
    }
  }

  async function save() {
    const images = await photos.uploadImages()
    if (!isComplete(images.length)) throw new Error('none of the photos could be stored, and there is nothing else to send')
    const payload = buildPayload(images)
    return { id: await send(payload), payload }
  }

  async function send(payload: CommunityPostPayload) {
    if (isEdit.value) {
      const answer = await apiClient.put<SavedPost>(apiPath`/community/posts/${editPostId.value}`, payload, true)
      return answer?.post?.id ?? editPostId.value
    }
    if (isDiaryPost.value) {
      const { title, images, pet_id } = payload
      return (await apiClient.post<SavedPost>('/diaries', { title, content: payload.content, images, pet_id }, true))?.diary?.id
    }
    return (await apiClient.post<SavedPost>('/community/posts', payload, true))?.post?.id
  }

  function doneText() {
    if (isDiaryPost.value) return '日记已保存'
    return isEdit.value ? '更新成功，审核通过后其他人可见' : '发布成功，审核通过后其他人可见'
  }

  /** Without an id in the answer there is no post to go to: the page stays, and must not publish the same again. */
  const stays = ref(false)
  const { run, busy, leaving } = useSubmit(save, {
    done: doneText,
    failed: '发布失败，请稍后重试',
    logged: '发布养宠分享失败:',
    follow({ id, payload }) {
      form.captureInitialSnapshot()
      stays.value = !id
      if (!isEdit.value && !isDiaryPost.value) usePetAlbumStore().markPendingDataRefresh()
      emitDiaryPublished(id, payload.album_photo_ids)
      trackEvent('community_post_submit', {
        mode: isEdit.value ? 'edit' : 'create',
        visibility: payload.visibility,
        has_images: payload.images.length > 0,
        has_vote: poll.value !== null,
      })
    },
    leave({ id }) {
      if (isDiaryPost.value || (isEdit.value && form.fromDetail.value)) return goBack()
      if (id) return openPage(withQuery('/pages/community/detail', { id }), [redirectTo, navigateTo])
      leaving.value = false
    },
    after: 400,
  })

  const isPublished = computed(() => stays.value && !form.hasUnsavedChanges.value)
  const submitDisabled = computed(() => busy.value || leaving.value || isPublished.value || form.entryLoading.value || !canSubmit.value)
  return { submitDisabled, submitting: busy, handleSubmit: () => submitDisabled.value || run() }
}
