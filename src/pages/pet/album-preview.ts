import { computed, ref } from 'vue'

import { log, onLoad } from '@/phone'
import { usePetAlbumStore } from '@/stores/pet-album'
import { apiClient } from '@/utils/api/client'
import { formatTime } from '@/utils/dates'
import { showAppToast } from '@/utils/device/feedback'
import { goBack } from '@/utils/page/leave'
import { useLoaded } from '@/utils/page/loaded'
import { requireSignIn } from '@/utils/page/sign-in'
import { usePageTimers } from '@/utils/page/timers'
import { apiPath, queryId, safeDecode } from '@/utils/paths'
import { ALL, type PetAlbumPhoto } from '@/utils/pet/album'

import { publishPhotos, usePhotoDeletion } from './photo-actions'

/** One photo of an album tab after the other. */
export function useAlbumPreview() {
  const album = usePetAlbumStore()
  const timers = usePageTimers()
  const { deleteSheetVisible, deleting, deletePhotos } = usePhotoDeletion()

  const viewerTabKey = ref(ALL)
  /** The one shown: its place in the album changes while photos arrive. */
  const currentPhotoId = ref(0)
  /** A photo that the tab has not loaded stands alone. */
  const { value: fallbackPhoto, reload } = useLoaded(
    async () => (await apiClient.get<{ photo?: PetAlbumPhoto } | null>(apiPath`/pet-album/photos/${currentPhotoId.value}`))?.photo,
    error => {
      log.error('加载相册预览失败:', error)
      void showAppToast({ title: '照片加载失败', type: 'error' })
      timers.after(500, leave)
    },
  )

  const photos = computed(() => (fallbackPhoto.value ? [fallbackPhoto.value] : album.getTabState(viewerTabKey.value).items))
  const currentIndex = computed({
    get: () => photos.value.findIndex(({ id }) => Number(id) === currentPhotoId.value),
    set: index => (currentPhotoId.value = Number(photos.value[index]?.id)),
  })
  const currentPhoto = computed(() => photos.value[currentIndex.value])
  const leave = () => void goBack('/pages/pet/album')

  onLoad(query => {
    currentPhotoId.value = queryId(query.id)
    viewerTabKey.value = safeDecode(query.tab) || album.viewer.tabKey || ALL
  })
  requireSignIn(prepareViewer, { once: true })

  async function prepareViewer() {
    if (!currentPhotoId.value) return leave()
    if (!currentPhoto.value && (await reload())) currentIndex.value = 0
  }

  async function confirmDeleteCurrent() {
    const index = currentIndex.value
    if (!(await deletePhotos([currentPhotoId.value]))) return
    fallbackPhoto.value = undefined
    if (!photos.value.length) return timers.after(0, leave)
    currentIndex.value = Math.min(index, photos.value.length - 1)
    void showAppToast({ title: '删除成功', type: 'success' })
  }

  return {
    photos,
    currentIndex,
    currentPhoto,
    deleteSheetVisible,
    deleting,
    leave,
    confirmDeleteCurrent,
    publishCurrentPhoto: () => currentPhoto.value && publishPhotos([currentPhoto.value]),
  }
}

/** "2024年03月03日 · 09:05" */
export const formatPhotoTime = (time: string | undefined) => formatTime(time, 'YYYY年MM月DD日 · HH:mm')
