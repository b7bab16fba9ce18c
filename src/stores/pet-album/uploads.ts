import { computed, ref, watch } from 'vue'

import { now } from '@/phone'
import { randomPart } from '@/utils/ids'
import type { PetAlbumUploadItem } from '@/utils/pet/album'

import { useAuthStore } from '../auth'

const emptyQueue = () => ({ userId: useAuthStore().userId, petId: null as number | null, active: false, items: [] as PetAlbumUploadItem[] })

/** The photos on their way into the album. They wait for their user until somebody else signs in. */
export function albumUploadQueue() {
  const uploadState = ref(emptyQueue())
  watch(
    () => useAuthStore().userId,
    id => {
      if (id && id !== uploadState.value.userId) uploadState.value = emptyQueue()
    },
    { flush: 'sync' },
  )
  const uploadItems = computed(() => uploadState.value.items)
  const countOf = (status: PetAlbumUploadItem['uploadStatus']) => uploadItems.value.filter(item => item.uploadStatus === status).length
  const uploadCompletedCount = computed(() => countOf('success'))

  function addUploadFiles(filePaths: string[]) {
    const { petId, items } = uploadState.value
    items.push(
      ...filePaths.map((path): PetAlbumUploadItem => ({
        localId: `album_${now()}_${randomPart(6)}`,
        id: null,
        image_url: path,
        filePath: path,
        preview: path,
        pet_id: petId,
        uploadStatus: 'pending',
        progress: 0,
        error: '',
        create_time: new Date(now()).toISOString(),
        is_upload_task: true,
      })),
    )
  }

  return {
    // A sign-out resets what the store holds itself, and nothing that it computes.
    uploadState: computed(() => uploadState.value),
    uploadItems,
    uploadFailedItems: computed(() => uploadItems.value.filter(({ uploadStatus }) => uploadStatus === 'error')),
    uploadCompletedCount,
    uploadProgress: computed(() =>
      uploadItems.value.length ? Math.round((uploadCompletedCount.value / uploadItems.value.length) * 100) : 0,
    ),

    initializeUploadState(petId: number | null, filePaths: string[] = []) {
      uploadState.value = { ...emptyQueue(), petId }
      addUploadFiles(filePaths)
    },

    setUploadPetId(petId: number | null) {
      uploadState.value.petId = petId
      for (const item of uploadItems.value) item.pet_id = petId
    },

    addUploadFiles,

    removeUploadItems(localIds: string | string[]) {
      const ids = new Set([localIds].flat())
      uploadState.value.items = uploadItems.value.filter(({ localId }) => !ids.has(localId))
    },

    markUploadStarted() {
      uploadState.value.active = true
    },

    updateUploadItem(localId: string, fields: Partial<PetAlbumUploadItem>) {
      const item = uploadItems.value.find(known => known.localId === localId)
      if (item) Object.assign(item, fields, fields.uploadStatus === 'success' && { progress: 100, error: '' })
    },

    clearUploadState() {
      uploadState.value = emptyQueue()
    },
  }
}
