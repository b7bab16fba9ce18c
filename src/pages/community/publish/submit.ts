import { computed, ref } from 'vue'

import { navigateTo, redirectTo, usePage } from '@/phone'
import { usePetAlbumStore } from '@/stores/pet-album'
import { emitDiaryPublished } from '@/utils/community/published'
import { showAppToast } from '@/utils/device/feedback'
import { goBack } from '@/utils/page/leave'
import { openPage } from '@/utils/page/navigation'
import { withQuery } from '@/utils/paths'
import { trackEvent } from '@/utils/tracker'

import { generateTitle, isReadyToSend } from '../post-form/entry'
import { getNormalizedPollPayload } from '../post-form/poll'
import type { CommunityPostPayload } from '../post-form/records'
import { useSavePost } from '../post-form/save'
import type { PublishForm } from './form'
import type { useDestination } from './picker'

/** Sends the post or the diary entry, and leaves the page. */
export function usePublish(form: PublishForm, { selectedCommunity, isContentTypeAllowed }: ReturnType<typeof useDestination>) {
  const page = usePage()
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

  /** Without an id in the answer there is no post to go to: the page stays, and must not publish the same again. */
  const stays = ref(false)
  const { run, busy, leaving } = useSavePost({ photos, isComplete, edited: editPostId }, buildPayload, {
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
    async leave({ id, missing }) {
      const left = await leaveFor(id)
      // What the page has said of them went with it.
      if (missing && !page.shown) void showAppToast({ title: `${missing}张照片上传失败`, type: 'warning' })
      return left
    },
    after: 400,
  })

  async function leaveFor(id: number | null) {
    if (isDiaryPost.value || (isEdit.value && form.fromDetail.value)) return goBack()
    if (!id) return void (leaving.value = false)
    const opened = await openPage(withQuery('/pages/community/detail', { id }), [redirectTo, navigateTo])
    // Staying would lose what is written on: the next tap only tries to leave. Whoever has gone back already goes no further.
    return opened || (page.shown && goBack())
  }

  const isPublished = computed(() => stays.value && !form.hasUnsavedChanges.value)
  const submitDisabled = computed(() => busy.value || leaving.value || isPublished.value || form.entryLoading.value || !canSubmit.value)
  return { submitDisabled, submitting: busy, handleSubmit: () => submitDisabled.value || run() }
}
