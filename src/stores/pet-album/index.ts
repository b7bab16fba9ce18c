import { defineStore } from 'pinia'
import { computed, ref } from 'vue'

import { toPositiveId } from '@/utils/ids'
import { ALL, mergeVisibleItems, normalizePhotoIds, UNCATEGORIZED, type PetAlbumPhoto } from '@/utils/pet/album'
import type { PetProfile } from '@/utils/pet/profile'

import { albumPhotos, belongsTo, idsOf } from './photos'
import { albumUploadQueue } from './uploads'

/** What a screen hands to the publish page, once. */
export interface PublishDraft {
  source?: string
  content?: string
  contentPlaceholder?: string
  /** Addresses or local paths, at most nine. */
  images?: string[]
  /** The album photos among them, in the same order. */
  albumImages?: { id: number; url: string }[]
  /** False keeps its new photos out of the pet album. */
  syncToAlbum?: boolean
  topics?: unknown[]
  community_id?: number
  visibility?: 'public' | 'private'
  poll?: unknown
  pet?: PetProfile | null
}

/** What the pet album shows between its screens, and the draft that any screen hands to the publish page. */
export const usePetAlbumStore = defineStore('petAlbum', () => {
  const photos = albumPhotos(pruneSelectedIds)
  const uploads = albumUploadQueue()
  const { photoTabs, summary, getTabState } = photos

  const currentTabKey = ref(ALL)
  const viewer = ref({ tabKey: ALL, photoId: null as number | null })

  const manageMode = ref(false)
  /** In the order in which they were selected. */
  const selectedIds = ref<number[]>([])
  const selectedPhotos = computed((): PetAlbumPhoto[] => {
    const loaded = new Map(photoTabs.value[currentTabKey.value]?.items.map(photo => [Number(photo.id), photo]))
    return selectedIds.value.map(id => loaded.get(id)).filter(photo => photo !== undefined)
  })

  function setManageMode(on: boolean) {
    manageMode.value = on
    if (!on) selectedIds.value = []
  }

  /** A photo that no tab holds any longer can't stay selected. */
  function pruneSelectedIds() {
    if (!selectedIds.value.length) return
    const held = new Set(Object.values(photoTabs.value).flatMap(({ items }) => idsOf(items)))
    selectedIds.value = selectedIds.value.filter(id => held.has(id))
  }

  /** Photos to read again when the album next shows. */
  const pendingPhotoRefreshIds = ref<number[]>([])
  const pendingDataRefresh = ref(false)
  const publishDraft = ref<PublishDraft | null>(null)

  return {
    ...photos,
    ...uploads,
    currentTabKey,
    viewer,
    manageMode,
    selectedIds,
    selectedCount: computed(() => selectedIds.value.length),
    selectedPhotos,
    pendingPhotoRefreshIds,
    pendingDataRefresh,
    publishDraft,
    setManageMode,
    pruneSelectedIds,

    removePhotos(photoIds: unknown) {
      photos.removePhotos(photoIds)
      if (currentTabKey.value === UNCATEGORIZED && !summary.value.tabs.uncategorized) currentTabKey.value = ALL
    },

    resetPhotoTabs() {
      photoTabs.value = {}
      setManageMode(false)
      viewer.value = { tabKey: currentTabKey.value, photoId: null }
    },

    getVisibleItems: (key: string) =>
      mergeVisibleItems(
        uploads.uploadItems.value.filter(item => belongsTo(item, key)),
        getTabState(key).items,
      ),

    setCurrentTab(key = ALL) {
      if (key !== currentTabKey.value) setManageMode(false)
      currentTabKey.value = key
      viewer.value.tabKey = key
    },

    openViewer(tabKey: string, photoId: unknown) {
      viewer.value = { tabKey: tabKey || currentTabKey.value || ALL, photoId: toPositiveId(photoId) }
    },

    toggleSelection(photoId: unknown) {
      const id = toPositiveId(photoId)
      if (!id) return
      selectedIds.value = selectedIds.value.includes(id)
        ? selectedIds.value.filter(selected => selected !== id)
        : [...selectedIds.value, id]
    },

    selectVisible(key: string) {
      selectedIds.value = [...new Set([...selectedIds.value, ...idsOf(getTabState(key).items)])]
    },

    unselectVisible(key: string) {
      const visible = new Set(idsOf(getTabState(key).items))
      selectedIds.value = selectedIds.value.filter(id => !visible.has(id))
    },

    areAllVisibleSelected(key: string): boolean {
      const selected = new Set(selectedIds.value)
      const { items } = getTabState(key)
      return items.length > 0 && idsOf(items).every(id => selected.has(id))
    },

    markPendingPhotoRefreshIds(photoIds: unknown) {
      pendingPhotoRefreshIds.value = [...new Set([...pendingPhotoRefreshIds.value, ...normalizePhotoIds(photoIds)])]
    },

    consumePendingPhotoRefreshIds(): number[] {
      const ids = pendingPhotoRefreshIds.value
      pendingPhotoRefreshIds.value = []
      return ids
    },

    markPendingDataRefresh() {
      pendingDataRefresh.value = true
    },

    consumePendingDataRefresh(): boolean {
      const pending = pendingDataRefresh.value
      pendingDataRefresh.value = false
      return pending
    },

    setPublishDraft(draft: PublishDraft | null | undefined) {
      publishDraft.value = draft ?? null
    },

    consumePublishDraft(): PublishDraft | null {
      const draft = publishDraft.value
      publishDraft.value = null
      return draft
    },

    clearPublishDraft() {
      publishDraft.value = null
    },
  }
})
