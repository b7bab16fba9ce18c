import { defineStore } from 'pinia'
import { markRaw } from 'vue'

import { now } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { randomPart, toPositiveId } from '@/utils/ids'
import {
  ALL,
  clampAlbumPageSize,
  dedupePhotosById,
  mergeVisibleItems,
  newestFirst,
  normalizePhotoIds,
  UNCATEGORIZED,
  type AlbumTab,
  type PetAlbumPhoto,
  type PetAlbumSummary,
  type PetAlbumUploadItem,
} from '@/utils/pet/album'
import type { PetProfile } from '@/utils/pet/profile'

/** What a screen hands to the publish page, once. */
export interface PublishDraft {
  source?: string
  content?: string
  contentPlaceholder?: string
  /** Addresses or local paths, at most nine. */
  images?: string[]
  /** The album photos among them, in the same order. */
  albumImages?: { id: number; url: string }[]
  topics?: unknown[]
  community_id?: number
  visibility?: 'public' | 'private'
  poll?: unknown
  pet?: PetProfile | null
}

export interface PetAlbumTabState {
  items: PetAlbumPhoto[]
  limit: number
  /** Photos in the tab, loaded or not. */
  total: number
  loading: boolean
  initialized: boolean
  /** A page brought nothing new, whatever the total says. */
  exhausted: boolean
}

interface PhotosAnswer {
  items?: PetAlbumPhoto[]
  pagination?: { limit?: number; total?: number }
}

const emptySummary = (): PetAlbumSummary => ({ tabs: { all: { key: ALL, label: '全部', count: 0 }, pets: [], uncategorized: null } })
const newTab = (): PetAlbumTabState => ({
  items: [],
  limit: clampAlbumPageSize(undefined),
  total: 0,
  loading: false,
  initialized: false,
  exhausted: false,
})
const emptyQueue = () => ({ petId: null as number | null, active: false, items: [] as PetAlbumUploadItem[] })

const idsOf = (photos: readonly PetAlbumPhoto[]) => photos.map(({ id }) => Number(id))
const belongsTo = (photo: { pet_id?: number | null }, key: string) =>
  key === ALL || (key === UNCATEGORIZED ? !toPositiveId(photo.pet_id) : toPositiveId(photo.pet_id) === toPositiveId(key))

/** What the pet album shows between its screens, and the draft that any screen hands to the publish page. */
export const usePetAlbumStore = defineStore('petAlbum', {
  state: () => ({
    summary: emptySummary(),
    photoTabs: {} as Record<string, PetAlbumTabState>,
    currentTabKey: ALL,
    manageMode: false,
    /** In the order in which they were selected. */
    selectedIds: [] as number[],
    viewer: { tabKey: ALL, photoId: null as number | null },
    uploadState: emptyQueue(),
    publishDraft: null as PublishDraft | null,
    /** Photos to read again when the album next shows. */
    pendingPhotoRefreshIds: [] as number[],
    pendingDataRefresh: false,
  }),

  getters: {
    tabItems: ({ summary }): AlbumTab[] => {
      const { all, pets, uncategorized } = summary.tabs
      return [all, ...pets, ...(uncategorized && uncategorized.count > 0 ? [uncategorized] : [])]
    },
    selectedCount: state => state.selectedIds.length,
    selectedPhotos: (state): PetAlbumPhoto[] => {
      const loaded = new Map(state.photoTabs[state.currentTabKey]?.items.map(photo => [Number(photo.id), photo]))
      return state.selectedIds.map(id => loaded.get(id)).filter(photo => photo !== undefined)
    },
    uploadItems: state => state.uploadState.items,
    uploadFailedItems: state => state.uploadState.items.filter(({ uploadStatus }) => uploadStatus === 'error'),
    uploadCompletedCount: state => state.uploadState.items.filter(({ uploadStatus }) => uploadStatus === 'success').length,
    uploadProgress(): number {
      return this.uploadItems.length ? Math.round((this.uploadCompletedCount / this.uploadItems.length) * 100) : 0
    },
  },

  actions: {
    // Tabs and their pages

    getTabState(key: string): PetAlbumTabState {
      this.photoTabs[key || ALL] ??= newTab()
      return this.photoTabs[key || ALL]!
    },

    hasMore(key: string): boolean {
      const { items, total, exhausted } = this.getTabState(key)
      return items.length < total && !exhausted
    },

    getSummaryCountForTab(key: string): number {
      const { all, pets, uncategorized } = this.summary.tabs
      if (key === ALL) return all.count
      if (key === UNCATEGORIZED) return uncategorized?.count ?? 0
      return pets.find(({ id }) => toPositiveId(id) === toPositiveId(key))?.count ?? 0
    },

    syncTabCountsWithSummary() {
      for (const [key, tab] of Object.entries(this.photoTabs)) tab.total = this.getSummaryCountForTab(key)
    },

    async fetchSummary(): Promise<PetAlbumSummary> {
      const summary = await apiClient.get<PetAlbumSummary | null>('/pet-album/summary')
      if (summary?.tabs) this.summary = summary
      this.syncTabCountsWithSummary()
      return this.summary
    },

    /** Without `append` the page replaces what is loaded. */
    async fetchTabPhotos(key: string, { page = 1, limit = 0, append = false } = {}): Promise<PetAlbumPhoto[]> {
      const tab = this.getTabState(key)
      if (tab.loading) return tab.items
      tab.loading = true
      try {
        const size = clampAlbumPageSize(limit || tab.limit)
        const petId = key === UNCATEGORIZED ? UNCATEGORIZED : toPositiveId(key)
        const answer = await apiClient.get<PhotosAnswer>('/pet-album/photos', { ...(petId && { petId }), page, limit: size })
        const received = dedupePhotosById(answer?.items)
        const before = append ? tab.items : []
        setItems(tab, mergeById(before, received))
        tab.limit = clampAlbumPageSize(answer?.pagination?.limit || size)
        tab.total = Math.max(0, answer?.pagination?.total ?? (append ? tab.total : 0) + received.length)
        tab.exhausted = append && tab.items.length === before.length
        tab.initialized = true
        this.pruneSelectedIds()
        return tab.items
      } finally {
        tab.loading = false
      }
    },

    async ensureTabPhotos(key: string) {
      const tab = this.getTabState(key)
      return tab.initialized ? tab.items : this.fetchTabPhotos(key)
    },

    /** The next page by what is held: after a delete the photos that moved up are not passed over. */
    async loadMoreTab(key: string) {
      const { items, limit, loading } = this.getTabState(key)
      if (loading || !this.hasMore(key)) return items
      return this.fetchTabPhotos(key, { page: Math.floor(items.length / limit) + 1, append: true })
    },

    refreshTab(key: string) {
      return this.fetchTabPhotos(key)
    },

    resetPhotoTabs() {
      this.photoTabs = {}
      this.setManageMode(false)
      this.viewer = { tabKey: this.currentTabKey, photoId: null }
    },

    getVisibleItems(key: string) {
      return mergeVisibleItems(
        this.uploadItems.filter(item => belongsTo(item, key)),
        this.getTabState(key).items,
      )
    },

    // Selection

    setCurrentTab(key = ALL) {
      if (key !== this.currentTabKey) this.setManageMode(false)
      this.currentTabKey = key
      this.viewer.tabKey = key
    },

    setManageMode(on: boolean) {
      this.manageMode = on
      if (!on) this.selectedIds = []
    },

    toggleSelection(photoId: unknown) {
      const id = toPositiveId(photoId)
      if (!id) return
      this.selectedIds = this.selectedIds.includes(id) ? this.selectedIds.filter(selected => selected !== id) : [...this.selectedIds, id]
    },

    selectVisible(key: string) {
      this.selectedIds = [...new Set([...this.selectedIds, ...idsOf(this.getTabState(key).items)])]
    },

    unselectVisible(key: string) {
      const visible = new Set(idsOf(this.getTabState(key).items))
      this.selectedIds = this.selectedIds.filter(id => !visible.has(id))
    },

    areAllVisibleSelected(key: string): boolean {
      const selected = new Set(this.selectedIds)
      const { items } = this.getTabState(key)
      return items.length > 0 && idsOf(items).every(id => selected.has(id))
    },

    /** A photo that no tab holds any longer can't stay selected. */
    pruneSelectedIds() {
      if (!this.selectedIds.length) return
      const held = new Set(Object.values(this.photoTabs).flatMap(({ items }) => idsOf(items)))
      this.selectedIds = this.selectedIds.filter(id => held.has(id))
    },

    openViewer(tabKey: string, photoId: unknown) {
      this.viewer = { tabKey: tabKey || this.currentTabKey || ALL, photoId: toPositiveId(photoId) }
    },

    // Photos that come, go and change

    /** The counts of the tabs follow once all photos are counted. */
    updateSummaryForPhoto(photo: PetAlbumPhoto, delta: 1 | -1) {
      const { tabs } = this.summary
      const changed = <Tab extends AlbumTab>(tab: Tab): Tab => ({ ...tab, count: Math.max(0, tab.count + delta) })
      const petId = toPositiveId(photo.pet_id)
      let { pets, uncategorized } = tabs
      if (!petId) {
        const next = changed(uncategorized ?? { key: UNCATEGORIZED, label: '未分类', count: 0 })
        uncategorized = next.count > 0 ? next : null
      } else if (pets.some(({ id }) => toPositiveId(id) === petId)) {
        pets = pets.map(tab => (toPositiveId(tab.id) === petId ? changed(tab) : tab))
      } else if (photo.pet) {
        pets = [
          ...pets,
          { key: String(petId), id: petId, label: photo.pet.name || '未命名宠物', count: Math.max(0, delta), pet: photo.pet },
        ]
      }
      this.summary = { tabs: { all: changed(tabs.all), pets, uncategorized } }
    },

    mergeCreatedPhotos(photos: PetAlbumPhoto[]) {
      const created = newestFirst(dedupePhotosById(photos))
      if (!created.length) return
      for (const photo of created) this.updateSummaryForPhoto(photo, 1)
      for (const [key, tab] of Object.entries(this.photoTabs)) {
        const own = created.filter(photo => belongsTo(photo, key))
        if (!tab.initialized || !own.length) continue
        const ids = new Set(idsOf(own))
        setItems(tab, newestFirst([...own, ...tab.items.filter(photo => !ids.has(Number(photo.id)))]))
      }
      this.syncTabCountsWithSummary()
      this.pruneSelectedIds()
    },

    removePhotos(photoIds: unknown) {
      const ids = new Set(normalizePhotoIds(photoIds))
      if (!ids.size) return
      const removed = new Map<number, PetAlbumPhoto>()
      for (const tab of Object.values(this.photoTabs)) {
        const left = tab.items.filter(photo => !ids.has(Number(photo.id)))
        if (left.length === tab.items.length) continue
        for (const photo of tab.items) if (ids.has(Number(photo.id))) removed.set(Number(photo.id), photo)
        setItems(tab, left)
      }
      for (const photo of removed.values()) this.updateSummaryForPhoto(photo, -1)
      this.syncTabCountsWithSummary()
      this.selectedIds = this.selectedIds.filter(id => !ids.has(id))
      if (this.currentTabKey === UNCATEGORIZED && !this.summary.tabs.uncategorized) this.currentTabKey = ALL
    },

    /** Replaces loaded copies; a photo that no tab holds is not added. */
    patchPhotos(photos: PetAlbumPhoto[]): PetAlbumPhoto[] {
      const fresh = new Map(dedupePhotosById(photos).map(photo => [Number(photo.id), photo]))
      for (const tab of Object.values(this.photoTabs)) {
        if (tab.items.some(({ id }) => fresh.has(Number(id))))
          setItems(
            tab,
            tab.items.map(photo => fresh.get(Number(photo.id)) ?? photo),
          )
      }
      return [...fresh.values()]
    },

    async refreshPhotosByIds(photoIds: unknown): Promise<PetAlbumPhoto[]> {
      const ids = normalizePhotoIds(photoIds)
      if (!ids.length) return []
      const answer = await apiClient.get<PhotosAnswer>('/pet-album/photos', { ids: ids.join(',') })
      return this.patchPhotos(answer?.items ?? [])
    },

    markPendingPhotoRefreshIds(photoIds: unknown) {
      this.pendingPhotoRefreshIds = [...new Set([...this.pendingPhotoRefreshIds, ...normalizePhotoIds(photoIds)])]
    },

    consumePendingPhotoRefreshIds(): number[] {
      const ids = this.pendingPhotoRefreshIds
      this.pendingPhotoRefreshIds = []
      return ids
    },

    markPendingDataRefresh() {
      this.pendingDataRefresh = true
    },

    consumePendingDataRefresh(): boolean {
      const pending = this.pendingDataRefresh
      this.pendingDataRefresh = false
      return pending
    },

    // Upload queue

    initializeUploadState(petId: number | null, filePaths: string[] = []) {
      this.uploadState = { ...emptyQueue(), petId }
      this.addUploadFiles(filePaths)
    },

    setUploadPetId(petId: number | null) {
      this.uploadState.petId = petId
      for (const item of this.uploadItems) item.pet_id = petId
    },

    addUploadFiles(filePaths: string[]) {
      const { petId, items } = this.uploadState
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
    },

    removeUploadItems(localIds: string | string[]) {
      const ids = new Set([localIds].flat())
      this.uploadState.items = this.uploadItems.filter(({ localId }) => !ids.has(localId))
    },

    markUploadStarted() {
      this.uploadState.active = true
    },

    updateUploadItem(localId: string, fields: Partial<PetAlbumUploadItem>) {
      const item = this.uploadItems.find(known => known.localId === localId)
      if (item) Object.assign(item, fields, fields.uploadStatus === 'success' && { progress: 100, error: '' })
    },

    clearUploadState() {
      this.uploadState = emptyQueue()
    },

    // The draft for the publish page

    setPublishDraft(draft: PublishDraft | null | undefined) {
      this.publishDraft = draft ?? null
    },

    consumePublishDraft(): PublishDraft | null {
      const draft = this.publishDraft
      this.publishDraft = null
      return draft
    },

    clearPublishDraft() {
      this.publishDraft = null
    },
  },
})

/** The list is replaced as a whole, so its thousands of photos need no watching one by one. */
function setItems(tab: PetAlbumTabState, items: PetAlbumPhoto[]) {
  tab.items = markRaw(items)
}

/** A photo that is held already is replaced in its place, a new one goes to the end. */
function mergeById(held: PetAlbumPhoto[], received: PetAlbumPhoto[]): PetAlbumPhoto[] {
  const fresh = new Map(received.map(photo => [Number(photo.id), photo]))
  const merged = held.map(photo => {
    const id = Number(photo.id)
    const newer = fresh.get(id)
    fresh.delete(id)
    return newer ?? photo
  })
  return [...merged, ...fresh.values()]
}
