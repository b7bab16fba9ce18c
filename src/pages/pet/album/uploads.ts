import { computed, ref } from 'vue'

import { log } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { usePetAlbumStore } from '@/stores/pet-album'
import { apiClient } from '@/utils/api/client'
import { currentSession } from '@/utils/api/session'
import { showAppToast } from '@/utils/device/feedback'
import { usePhotoPicker } from '@/utils/device/photo-picker'
import { toPositiveId } from '@/utils/ids'
import { useSubmit } from '@/utils/page/submit'
import type { PetAlbumPhoto, PetAlbumUploadItem } from '@/utils/pet/album'
import { uploadPetImage } from '@/utils/api/upload'

const MOST_AT_ONCE = 9

/** Its file is there; only the album hasn't said that it has it. */
const isStored = ({ image_url, filePath }: PetAlbumUploadItem) => image_url !== filePath

const warn = (title: string) => void showAppToast({ title, type: 'warning' })

/** The queue of photos on their way into the album; a failed one costs none of the others. */
export function useAlbumUploads() {
  const album = usePetAlbumStore()
  const auth = useAuthStore()
  const uploadSheetVisible = ref(false)
  const queue = computed(() => album.uploadItems)
  const failed = computed(() => album.uploadFailedItems)

  const { preparing, pick, arrived } = usePhotoPicker()
  const { run: photosArrived } = useSubmit(arrived, {})

  /** What waits or has failed is still there; photos that are just being stored keep their own queue. */
  function openUploadSheet() {
    const petId = toPositiveId(auth.selectedPetId)
    if (!queue.value.length || album.uploadState.active) album.initializeUploadState(petId)
    else if (!album.uploadState.petId) album.setUploadPetId(petId)
    uploadSheetVisible.value = true
  }

  function closeUploadSheet() {
    uploadSheetVisible.value = false
    if (!queue.value.length) album.clearUploadState()
  }

  function chooseAlbumImages() {
    const free = MOST_AT_ONCE - queue.value.length
    if (preparing.value) return
    if (free <= 0) return warn(`最多选择${MOST_AT_ONCE}张照片`)
    return pick(free, album.addUploadFiles)
  }

  /** The run keeps its queue and its pet: what is picked meanwhile, perhaps for another pet, is none of its business. */
  async function uploadItems(items: PetAlbumUploadItem[]) {
    const run = album.uploadState
    const session = currentSession()
    const goesOn = () => session === currentSession()
    const { petId } = run
    if (!petId) return warn(auth.petList.length ? '请选择关联宠物' : '请先添加宠物')
    album.markUploadStarted()
    uploadSheetVisible.value = false
    // The album may have those whose answer was lost. They go again by themselves: only the same request isn't done twice.
    for (const group of [items.filter(isStored), items.filter(item => !isStored(item))]) {
      const uploaded: { localId: string; imageUrl: string }[] = []
      // One at a time: nine photos at once would starve a phone's connection.
      for (const item of group) {
        const imageUrl = goesOn() && (await uploadOne(item, petId))
        if (imageUrl) uploaded.push({ localId: item.localId, imageUrl })
      }
      if (!goesOn() || !uploaded.length || !(await save(petId, uploaded))) continue
      const saved = new Set(uploaded.map(({ localId }) => localId))
      run.items = run.items.filter(({ localId }) => !saved.has(localId))
      if (!run.items.length) void showAppToast({ title: '已保存到相册', type: 'success' })
    }
    run.active = false
    // Whoever has signed in meanwhile must not get these photos: they wait for their own user.
    if (!goesOn()) return fail(items, '上传失败')
    // The next photos have taken its place, and the page shows only theirs.
    if (run !== album.uploadState && run.items.length) warn(`${run.items.length} 张照片上传失败`)
  }

  function fail(items: Pick<PetAlbumUploadItem, 'localId'>[], error: string) {
    for (const { localId } of items) album.updateUploadItem(localId, { uploadStatus: 'error', progress: 0, error })
  }

  async function uploadOne(item: PetAlbumUploadItem, petId: number): Promise<string | undefined> {
    const { localId, filePath } = item
    album.updateUploadItem(localId, { uploadStatus: 'uploading', progress: 15, pet_id: petId })
    try {
      const url = isStored(item) ? item.image_url : (await uploadPetImage(filePath)).url
      album.updateUploadItem(localId, { uploadStatus: 'success', image_url: url })
      return url
    } catch (error) {
      log.error('上传宠物相册照片失败:', error)
      fail([item], (error instanceof Error && error.message) || '上传失败')
      return undefined
    }
  }

  async function save(petId: number, uploaded: { localId: string; imageUrl: string }[]): Promise<boolean> {
    try {
      const items = uploaded.map(({ imageUrl }) => ({ imageUrl }))
      const answer = await apiClient.post<{ items?: PetAlbumPhoto[] } | null>('/pet-album/photos', { petId, items })
      album.mergeCreatedPhotos(answer?.items ?? [])
    } catch (error) {
      log.error('写入宠物相册失败:', error)
      fail(uploaded, '保存失败')
      return false
    }
    return true
  }

  function remove(localIds: string | string[]) {
    album.removeUploadItems(localIds)
    // In the open sheet the chosen pet stays for the next photos.
    if (!queue.value.length && !uploadSheetVisible.value) album.clearUploadState()
  }

  /** While photos are on their way, the failed ones wait. */
  const unlessActive = (text: string, work: () => unknown) => (album.uploadState.active ? warn(text) : work())

  return {
    uploadSheetVisible,
    queue,
    failed,
    preparing,
    openUploadSheet,
    closeUploadSheet,
    chooseAlbumImages,
    remove,
    async submitUploads() {
      // A second tap while the sheet slides away.
      if (!(await photosArrived()) || album.uploadState.active) return
      const waiting = queue.value.filter(({ uploadStatus }) => uploadStatus === 'pending' || uploadStatus === 'error')
      return waiting.length ? uploadItems(waiting) : warn('请先选择照片')
    },
    retry: (item: PetAlbumUploadItem) =>
      unlessActive('当前仍在上传，请稍后再操作', () => uploadItems(isStored(item) ? failed.value.filter(isStored) : [item])),
    retryFailed: () => unlessActive('当前仍在上传，请稍后再试', () => uploadItems(failed.value)),
    removeFailed: () => unlessActive('当前仍在上传，请稍后再操作', () => remove(failed.value.map(({ localId }) => localId))),
  }
}
