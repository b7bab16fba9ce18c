import { ref } from 'vue'

import { usePetAlbumStore } from '@/stores/pet-album'
import { apiClient } from '@/utils/api/client'
import { openPage } from '@/utils/page/navigation'
import { useSubmit } from '@/utils/page/submit'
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
  const { run: deletePhotos, busy: deleting } = useSubmit((ids: number[]) => apiClient.del('/pet-album/photos', { ids }), {
    failed: '删除失败，请稍后重试',
    logged: '删除相册照片失败:',
    follow(_, ids) {
      usePetAlbumStore().removePhotos(ids)
      deleteSheetVisible.value = false
    },
  })
  return { deleteSheetVisible, deleting, deletePhotos }
}
