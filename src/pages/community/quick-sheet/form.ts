import { computed, ref } from 'vue'

import { useAuthStore } from '@/stores/auth'
import { offerActions, showAppToast } from '@/utils/device/feedback'
import { toPositiveId } from '@/utils/ids'
import { fieldsOf } from '@/utils/record'

import { isReadyToSend, resolveVisibility } from '../post-form/entry'
import { useLinkedPet } from '../post-form/pet'
import { usePostPhotos } from '../post-form/photos'
import { normalizePollForForm } from '../post-form/poll'
import { usePollForm } from '../post-form/poll-form'
import type { QuickSheetProps, QuickSheetShowOptions } from './options'

const PLACEHOLDER = '记录今天的状态、护理经验，或想提醒宠友的事'

/** What is written in the quick sheet: a new post or diary entry, or a post that is changed. */
export function useQuickForm(props: Readonly<QuickSheetProps>) {
  const auth = useAuthStore()
  const mode = ref<'create' | 'edit'>('create')
  const editingPostId = ref<number | null>(null)
  const source = ref('')
  const placeholder = ref(PLACEHOLDER)
  const content = ref('')
  const communityId = ref<number | null>(null)
  const chosenVisibility = ref<'public' | 'private'>('public')
  const syncToAlbum = ref(true)
  const photos = usePostPhotos()
  const canEditPoll = computed(() => mode.value === 'create')
  const pollForm = usePollForm(() => canEditPoll.value)
  const { linkedPet, beginWith, beginWithSelectedPet, takeSelectedPet } = useLinkedPet()

  const visibility = computed(() => (props.forcePublicVisibility ? 'public' : chosenVisibility.value))
  const isComplete = (images: number) =>
    isReadyToSend({ content: content.value, images, poll: pollForm.poll.value, editing: mode.value === 'edit' })

  function fill(options: QuickSheetShowOptions = {}) {
    const { post, draft } = options
    if (options.mode === 'edit' && post) {
      const { community_id = post.community?.id } = post
      write({ ...post, albumImages: undefined, community_id }, 'visibility' in post ? post.visibility : post.is_public)
      mode.value = 'edit'
      editingPostId.value = post.id
      syncToAlbum.value = false
      if (post.pet) beginWith(post.pet)
      else beginWithSelectedPet()
      return
    }
    const given = { ...options, ...draft }
    write(given, given.visibility)
    mode.value = 'create'
    editingPostId.value = null
    source.value = given.source?.trim() ?? ''
    placeholder.value = given.contentPlaceholder || PLACEHOLDER
    syncToAlbum.value = source.value !== 'pet-album'
    if (draft && 'pet' in draft) beginWith(draft.pet)
    else beginWithSelectedPet()
  }

  function write(given: object, seenBy: unknown) {
    const { content: text, images, albumImages, community_id, communityId: id, poll } = fieldsOf(given)
    source.value = ''
    placeholder.value = PLACEHOLDER
    content.value = typeof text === 'string' ? text : ''
    photos.begin({ images, albumImages })
    communityId.value = toPositiveId(community_id || id)
    chosenVisibility.value = resolveVisibility(seenBy ?? 'public')
    pollForm.poll.value = normalizePollForForm(poll)
  }

  function handlePollAction() {
    if (!canEditPoll.value) return void showAppToast({ title: '投票发布后不可修改', type: 'warning' })
    if (pollForm.poll.value) return void showAppToast({ title: '可在上方编辑投票', type: 'info' })
    pollForm.addPoll()
  }

  function openVisibilityPicker() {
    if (props.forcePublicVisibility) return void showAppToast({ title: '求助内容需要公开发布', type: 'info' })
    void offerActions([
      ['公开', () => (chosenVisibility.value = 'public')],
      ['仅自己可见', () => (chosenVisibility.value = 'private')],
    ])
  }

  return {
    mode,
    editingPostId,
    source,
    placeholder,
    content,
    communityId,
    visibility,
    syncToAlbum,
    showSyncToAlbumOption: computed(() => mode.value === 'create' && source.value !== 'pet-album' && photos.photos.value.length > 0),
    photos,
    pollForm,
    canEditPoll,
    linkedPet,
    takeSelectedPet,
    currentPetName: computed(() => linkedPet.value?.name || (auth.userInfo ? '暂不关联' : '请先登录')),
    visibilityLabel: computed(() => (visibility.value === 'public' ? '公开' : '仅自己可见')),
    isComplete,
    canSubmit: computed(() => isComplete(photos.photos.value.length)),
    fill,
    handlePollAction,
    openVisibilityPicker,
  }
}

export type QuickForm = ReturnType<typeof useQuickForm>
