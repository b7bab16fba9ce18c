import { ref } from 'vue'

import { log } from '@/phone'
import { usePetAlbumStore } from '@/stores/pet-album'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { openPage } from '@/utils/page/navigation'
import type { PetAlbumPhoto } from '@/utils/pet/album'

/** Hands photos to the publish page; with the pet that all of them show, if it is one. */
export function publishPhotos(photos: PetAlbumPhoto[]) {
  const [first] = photos
  const onePet = photos.every(({ pet_id: petId }) => petId && petId === first?.pet_id)
  usePetAlbumStore().setPublishDraft({
    source: 'pet-album',
    images: photos.map(photo => photo.image_url),
    albumImages: photos.map(({ id, image_url: url }) => ({ id, url })),
    pet: onePet ? (first?.pet ?? null) : null,
  })
  void openPage('/pages/community/publish?from=petAlbum')
}

/** The sheet that asks before photos are deleted, and what follows. */
export function usePhotoDeletion() {
  const deleteSheetVisible = ref(false)
  const deleting = ref(false)

  /** True once they are gone; after a failure the sheet stays for another try. */
  async function deletePhotos(ids: number[]): Promise<boolean> {
    if (deleting.value) return false
    deleting.value = true
    try {
      await apiClient.del('/pet-album/photos', { ids })
    } catch (error) {
      log.error('删除相册照片失败:', error)
      void showAppToast({ title: '删除失败，请稍后重试', type: 'error' })
      return false
    } finally {
      deleting.value = false
    }
    usePetAlbumStore().removePhotos(ids)
    deleteSheetVisible.value = false
    return true
  }
  return { deleteSheetVisible, deleting, deletePhotos }
}
