import { computed, markRaw, reactive, toRefs } from 'vue'

import { apiClient } from '@/utils/api/client'
import { toPositiveId } from '@/utils/ids'
import { numberOf, toNumber } from '@/utils/numbers'
import {
  ALL,
  clampAlbumPageSize,
  dedupePhotosById,
  newestFirst,
  normalizePhotoIds,
  UNCATEGORIZED,
  type AlbumTab,
  type PetAlbumPhoto,
  type PetAlbumSummary,
} from '@/utils/pet/album'
import { petName } from '@/utils/pet/profile'
import { fieldsOf, recordsOf } from '@/utils/record'

export interface PetAlbumTabState {
  items: PetAlbumPhoto[]
  limit: number
  /** Photos in the tab, loaded or not. */
  total: number
  loading: boolean
  /** The last load failed. */
  failed: boolean
  initialized: boolean
  /** A page brought nothing new, whatever the total says. */
  exhausted: boolean
}

interface PhotosAnswer {
  items?: PetAlbumPhoto[]
  pagination?: { limit?: number; total?: number }
}

const emptySummary = (): PetAlbumSummary => ({ tabs: { all: { key: ALL, label: '全部', count: 0 }, pets: [], uncategorized: null } })

const counted = <Tab extends AlbumTab>(tab: Tab): Tab => ({ ...tab, count: toNumber(tab.count) })

/** What the answer lacks is empty: the tabs that it has are shown all the same. */
function readSummary(answer: unknown): PetAlbumSummary {
  const tabs = fieldsOf(fieldsOf(answer).tabs) as Partial<PetAlbumSummary['tabs']>
  return {
    tabs: {
      all: counted({ ...emptySummary().tabs.all, ...tabs.all }),
      pets: recordsOf<AlbumTab>(tabs.pets).map(tab => counted({ ...tab, label: petName({ name: tab.label }) })),
      uncategorized: tabs.uncategorized ? counted(tabs.uncategorized) : null,
    },
  }
}

const newTab = (): PetAlbumTabState => ({
  items: [],
  limit: clampAlbumPageSize(undefined),
  total: 0,
  loading: false,
  failed: false,
  initialized: false,
  exhausted: false,
})

export const idsOf = (photos: readonly PetAlbumPhoto[]) => photos.map(({ id }) => Number(id))
export const belongsTo = (photo: { pet_id?: number | null }, key: string) =>
  key === ALL || (key === UNCATEGORIZED ? !toPositiveId(photo.pet_id) : toPositiveId(photo.pet_id) === toPositiveId(key))

/** The tabs of the album and the photos that are loaded in them. `changed` runs when other photos are. */
export function albumPhotos(changed: () => void) {
  const state = reactive({ summary: emptySummary(), photoTabs: {} as Record<string, PetAlbumTabState> })

  const tabItems = computed((): AlbumTab[] => {
    const { all, pets, uncategorized } = state.summary.tabs
    return [all, ...pets, ...(uncategorized && uncategorized.count > 0 ? [uncategorized] : [])]
  })

  function getTabState(key: string): PetAlbumTabState {
    state.photoTabs[key || ALL] ??= newTab()
    return state.photoTabs[key || ALL]!
  }

  function hasMore(key: string): boolean {
    const { items, total, exhausted } = getTabState(key)
    return items.length < total && !exhausted
  }

  function getSummaryCountForTab(key: string): number {
    const { all, pets, uncategorized } = state.summary.tabs
    if (key === ALL) return all.count
    if (key === UNCATEGORIZED) return uncategorized?.count ?? 0
    return pets.find(({ id }) => toPositiveId(id) === toPositiveId(key))?.count ?? 0
  }

  function syncTabCountsWithSummary() {
    for (const [key, tab] of Object.entries(state.photoTabs)) tab.total = getSummaryCountForTab(key)
  }

  /** How often photos have come or gone here. */
  let changes = 0

  /** An answer from before a photo came or went doesn't know of it, and is asked for once more. */
  async function upToDate<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    for (;;) {
      const before = changes
      const answer = await ask()
      if (before === changes) return answer
    }
  }

  async function fetchSummary(): Promise<PetAlbumSummary> {
    const answer = await upToDate(() => apiClient.get('/pet-album/summary'))
    if (fieldsOf(answer).tabs) state.summary = readSummary(answer)
    syncTabCountsWithSummary()
    return state.summary
  }

  /**
   * Without `append` the page replaces what is loaded. The next page goes by what is held: after a delete the photos that
   * moved up are not passed over.
   */
  async function fetchTabPhotos(key: string, { page = 0, limit = 0, append = false } = {}): Promise<PetAlbumPhoto[]> {
    const tab = getTabState(key)
    if (tab.loading) return tab.items
    tab.loading = true
    tab.failed = false
    try {
      const size = clampAlbumPageSize(limit || tab.limit)
      const petId = key === UNCATEGORIZED ? UNCATEGORIZED : toPositiveId(key)
      const answer = await upToDate(() => {
        const next = append ? Math.floor(tab.items.length / size) + 1 : 1
        return apiClient.get<PhotosAnswer>('/pet-album/photos', { ...(petId && { petId }), page: page || next, limit: size })
      })
      const received = dedupePhotosById(answer?.items)
      const before = append ? tab.items : []
      setItems(tab, mergeById(before, received))
      tab.limit = clampAlbumPageSize(answer?.pagination?.limit || size)
      tab.total = Math.max(0, numberOf(answer?.pagination?.total) ?? (append ? tab.total : 0) + received.length)
      tab.exhausted = append && tab.items.length === before.length
      tab.initialized = true
      changed()
      return tab.items
    } catch (error) {
      tab.failed = true
      throw error
    } finally {
      tab.loading = false
    }
  }

  async function ensureTabPhotos(key: string) {
    const tab = getTabState(key)
    return tab.initialized ? tab.items : fetchTabPhotos(key)
  }

  const loadMoreTab = async (key: string) => (hasMore(key) ? fetchTabPhotos(key, { append: true }) : getTabState(key).items)

  /** The counts of the tabs follow once all photos are counted. */
  function updateSummaryForPhoto(photo: PetAlbumPhoto, delta: 1 | -1) {
    const { tabs } = state.summary
    const recounted = <Tab extends AlbumTab>(tab: Tab): Tab => ({ ...tab, count: Math.max(0, tab.count + delta) })
    const petId = toPositiveId(photo.pet_id)
    let { pets, uncategorized } = tabs
    if (!petId) {
      const next = recounted(uncategorized ?? { key: UNCATEGORIZED, label: '未分类', count: 0 })
      uncategorized = next.count > 0 ? next : null
    } else if (pets.some(({ id }) => toPositiveId(id) === petId)) {
      pets = pets.map(tab => (toPositiveId(tab.id) === petId ? recounted(tab) : tab))
    } else if (photo.pet) {
      pets = [...pets, { key: String(petId), id: petId, label: petName(photo.pet), count: Math.max(0, delta), pet: photo.pet }]
    }
    state.summary = { tabs: { all: recounted(tabs.all), pets, uncategorized } }
  }

  function mergeCreatedPhotos(photos: PetAlbumPhoto[]) {
    const created = newestFirst(dedupePhotosById(photos))
    if (!created.length) return
    changes += 1
    // After a lost answer a refresh may have brought and counted them.
    const held = new Set(Object.values(state.photoTabs).flatMap(({ items }) => idsOf(items)))
    for (const photo of created) if (!held.has(Number(photo.id))) updateSummaryForPhoto(photo, 1)
    for (const [key, tab] of Object.entries(state.photoTabs)) {
      const own = created.filter(photo => belongsTo(photo, key))
      if (!tab.initialized || !own.length) continue
      const ids = new Set(idsOf(own))
      setItems(tab, newestFirst([...own, ...tab.items.filter(photo => !ids.has(Number(photo.id)))]))
    }
    syncTabCountsWithSummary()
    changed()
  }

  function removePhotos(photoIds: unknown) {
    const ids = new Set(normalizePhotoIds(photoIds))
    const removed = new Map<number, PetAlbumPhoto>()
    changes += 1
    for (const tab of Object.values(state.photoTabs)) {
      const left = tab.items.filter(photo => !ids.has(Number(photo.id)))
      if (left.length === tab.items.length) continue
      for (const photo of tab.items) if (ids.has(Number(photo.id))) removed.set(Number(photo.id), photo)
      setItems(tab, left)
    }
    for (const photo of removed.values()) updateSummaryForPhoto(photo, -1)
    syncTabCountsWithSummary()
    changed()
  }

  /** Replaces loaded copies; a photo that no tab holds is not added. */
  function patchPhotos(photos: PetAlbumPhoto[]): PetAlbumPhoto[] {
    const fresh = new Map(dedupePhotosById(photos).map(photo => [Number(photo.id), photo]))
    for (const tab of Object.values(state.photoTabs)) {
      if (!tab.items.some(({ id }) => fresh.has(Number(id)))) continue
      const patched = tab.items.map(photo => fresh.get(Number(photo.id)) ?? photo)
      setItems(tab, patched)
    }
    return [...fresh.values()]
  }

  async function refreshPhotosByIds(photoIds: unknown): Promise<PetAlbumPhoto[]> {
    const ids = normalizePhotoIds(photoIds)
    if (!ids.length) return []
    const answer = await apiClient.get<PhotosAnswer>('/pet-album/photos', { ids: ids.join(',') })
    return patchPhotos(answer?.items ?? [])
  }

  return {
    ...toRefs(state),
    tabItems,
    getTabState,
    hasMore,
    getSummaryCountForTab,
    syncTabCountsWithSummary,
    fetchSummary,
    fetchTabPhotos,
    ensureTabPhotos,
    loadMoreTab,
    refreshTab: (key: string) => fetchTabPhotos(key),
    updateSummaryForPhoto,
    mergeCreatedPhotos,
    removePhotos,
    patchPhotos,
    refreshPhotosByIds,
  }
}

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
