import { computed, ref } from 'vue'

import { navigateTo, phone, redirectTo } from '@/phone'
import { usePetAlbumStore } from '@/stores/pet-album'
import { emitDiaryPublished } from '@/utils/community/published'
import { showAppToast } from '@/utils/device/feedback'
import { openPage } from '@/utils/page/navigation'
import { mayAct } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { usePageTimers } from '@/utils/page/timers'
import { withQuery } from '@/utils/paths'

import { generateTitle } from '../post-form/entry'
import { getNormalizedPollPayload } from '../post-form/poll'
import type { CommunityPostPayload } from '../post-form/records'
import { useSavePost } from '../post-form/save'
import type { QuickForm } from './form'
import type { QuickSheetProps, QuickSheetSubmittedPayload } from './options'

const SHEET_LEAVES = 350
const BEFORE_DETAIL = 600

interface Steps {
  /** The sheet goes, and takes what was written along. */
  close(): void
  submitted(payload: QuickSheetSubmittedPayload): void
}

/** Saves a diary entry or a post, or hands a post without a community to the publish page. */
export function useQuickSubmit(props: Readonly<QuickSheetProps>, form: QuickForm, { close, submitted }: Steps) {
  const album = usePetAlbumStore()
  const timers = usePageTimers()
  /** It is saved, and the filled form still slides away. */
  const done = ref(false)
  const isEdit = () => form.mode.value === 'edit'

  function buildPayload(images: string[]): CommunityPostPayload {
    const votes = isEdit() ? null : getNormalizedPollPayload(form.pollForm.poll.value)
    const content = form.content.value.trim()
    return {
      title: generateTitle(content || votes?.question || '', '…'),
      content,
      images,
      pet_id: form.linkedPet.value?.id ?? null,
      visibility: form.visibility.value,
      community_id: form.communityId.value,
      album_photo_ids: form.photos.albumPhotoIds(),
      ...props.extraPayload,
      ...(votes && { poll: votes }),
      ...(!isEdit() && { sync_to_album: form.showSyncToAlbumOption.value && form.syncToAlbum.value }),
    }
  }

  const { run, busy } = useSavePost({ ...form, edited: form.editingPostId }, buildPayload, {
    follow({ id, payload }) {
      done.value = true
      const { visibility } = payload
      if (visibility === 'public' && payload.sync_to_album) album.markPendingDataRefresh()
      if (id && props.navigateOnSuccess && (isEdit() || visibility === 'public')) timers.after(BEFORE_DETAIL, () => openDetail(id))
      const mode = form.mode.value
      close()
      emitDiaryPublished(id, payload.album_photo_ids)
      submitted({ postId: id, mode, visibility })
    },
  })

  const openDetail = (id: number) =>
    void openPage(withQuery('/pages/community/detail', { id }), props.embedded ? [redirectTo, navigateTo] : [navigateTo])

  /** Photos that are still being made smaller go along to the publish page. */
  const { run: photosArrived, busy: waiting } = useSubmit(form.photos.arrived, {})

  /** The publish page knows how to choose a community. */
  function handOver() {
    const { photos, albumImages } = form.photos
    const poll = form.pollForm.poll.value
    album.setPublishDraft({
      source: form.source.value || 'quick-sheet',
      content: form.content.value,
      images: photos.value.map(({ src }) => src),
      albumImages: albumImages.value.map(image => ({ ...image })),
      syncToAlbum: form.syncToAlbum.value,
      visibility: 'public',
      poll: poll && { question: poll.question, options: poll.options.map(option => ({ ...option })) },
      pet: form.linkedPet.value && { ...form.linkedPet.value },
    })
    void showAppToast({ title: '请选择社区后发布', type: 'warning' })
    if (!props.embedded) {
      done.value = true
      close()
    }
    timers.after(SHEET_LEAVES, () => void openPage('/pages/community/publish?from=quickSheet'))
  }

  async function submit() {
    if (!form.canSubmit.value || busy.value || done.value) return
    phone.keyboard.hide()
    // The publish page would begin empty for a guest.
    if (!mayAct()) return
    const isPrivate = form.visibility.value === 'private'
    if (isPrivate && form.pollForm.poll.value && !isEdit()) return void showAppToast({ title: '日记不支持投票', type: 'warning' })
    if (isEdit() || isPrivate || form.communityId.value) await run()
    // A form that was closed meanwhile is empty.
    else if ((await photosArrived()) && form.canSubmit.value) handOver()
  }

  return { submit, submitting: computed(() => busy.value || waiting.value), done }
}
