import { computed, ref } from 'vue'

import { usePhotos } from '@/utils/api/photos'
import { uploadCommunityImage } from '@/utils/api/upload'
import { showAppToast } from '@/utils/device/feedback'

import { getActiveAlbumPhotoIds, isRemoteImage, MOST_IMAGES, resolveDraftMedia, type AlbumImage } from './media'

/** The pictures of a post or a diary entry. They are uploaded when it is saved. */
export function usePostPhotos() {
  const { photos, uploading, preparing, arrived, add, remove, uploadAll } = usePhotos({
    most: MOST_IMAGES,
    upload: uploadCommunityImage,
    full: `最多只能选择${MOST_IMAGES}张照片`,
  })
  const albumImages = ref<AlbumImage[]>([])
  const waiting = () => photos.value.filter(({ url }) => !url).length
  const total = ref(0)

  return {
    photos,
    uploading,
    preparing,
    arrived,
    /** Percent of those that had to be uploaded. */
    uploadProgress: computed(() => (uploading.value ? Math.round((1 - waiting() / total.value) * 100) : 0)),
    add,
    remove,

    begin(media: { images?: unknown; albumImages?: unknown } = {}) {
      const resolved = resolveDraftMedia(media)
      albumImages.value = resolved.albumImages
      photos.value = resolved.images.map(src => (isRemoteImage(src) ? { src, url: src } : { src }))
    },

    /** What to send: first those that had an address already, then the uploaded ones. */
    async uploadImages(): Promise<string[]> {
      await arrived()
      total.value = waiting()
      const failed = total.value ? await uploadAll() : 0
      if (failed) void showAppToast({ title: `已上传${total.value - failed}张，${failed}张失败`, type: 'error' })
      const stored = photos.value.filter(({ url }) => url)
      const [known, uploaded] = [stored.filter(({ src, url }) => src === url), stored.filter(({ src, url }) => src !== url)]
      return [...known, ...uploaded].map(({ url }) => url!)
    },

    albumImages,
    albumPhotoIds: () =>
      getActiveAlbumPhotoIds(
        albumImages.value,
        photos.value.map(({ src }) => src),
      ),
  }
}
