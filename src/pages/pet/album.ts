import { computed, ref, shallowRef } from 'vue'

import { bus, log, navigateTo, now, onHide, onLoad, onUnload, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { usePetAlbumStore } from '@/stores/pet-album'
import { apiClient } from '@/utils/api-client'
import { showAppToast } from '@/utils/app-feedback'
import { currentSession } from '@/utils/auth-session'
import { queryId, withQuery } from '@/utils/paths'
import { ALL, isUploadTask, normalizePhotoIds, type AlbumItem, type PetAlbumPhoto } from '@/utils/pet-album'
import type { PetProfile } from '@/utils/pet-profile'

import { useAlbumUploads } from './album-uploads'

const MOST_TO_PUBLISH = 9
/** The tap that ends a long press is none. */
const AFTER_LONG_PRESS = 450

const sameId = (one?: number | string | null, other?: number | string | null) => Boolean(one) && String(one) === String(other)
const warn = (title: string) => void showAppToast({ title, type: 'warning' })

/** The pet album: its tabs and photos, the selection, and what happens to it. */
export function usePetAlbum() {
  const album = usePetAlbumStore()
  const auth = useAuthStore()
  const page = usePage()

  const petOptions = shallowRef<PetProfile[]>([])
  const deleteSheetVisible = ref(false)
  const loading = ref(false)
  const failed = ref(false)
  let initialPetId = 0
  /** The session in which the album was opened; a sign-out empties the store. */
  let openedIn: number | undefined
  const isReady = () => openedIn === currentSession()
  let lastLongPressAt = 0
  let shouldReloadPets = false

  const uploads = useAlbumUploads({
    hasPets: () => petOptions.value.length > 0,
    defaultPetId: () => Number(auth.selectedPetId) || null,
  })

  const tab = computed(() => album.currentTabKey)
  const items = computed(() => album.getVisibleItems(tab.value))
  const tabState = computed(() => album.getTabState(tab.value))
  const state = computed(() => {
    if (items.value.length) return 'ready'
    if (failed.value) return 'failed'
    return loading.value || tabState.value.loading || !tabState.value.initialized ? 'loading' : 'empty'
  })
  const moreText = computed(() => {
    if (tabState.value.loading) return '加载中...'
    return album.hasMore(tab.value) ? '上拉加载更多' : '已经到底了'
  })

  async function loadPets(anew = false) {
    if (!anew && auth.petList.length) {
      petOptions.value = auth.petList
      return
    }
    const { pets } = (await apiClient.get<{ pets?: PetProfile[] }>('/pets')) ?? {}
    petOptions.value = Array.isArray(pets) ? pets : []
    auth.setPetList(petOptions.value)
  }

  function syncSelectedPet() {
    const [first] = petOptions.value
    const byId = (id: number | string | null) => petOptions.value.find(pet => sameId(pet.id, id))
    auth.setSelectedPet(byId(auth.selectedPetId) ?? byId(initialPetId) ?? first ?? null)
  }

  /** The tab that the page was asked for, once; then the last one, as long as it exists. */
  function resolveTab(): string {
    const tabs = album.tabItems
    const asked = initialPetId ? tabs.find(({ id }) => sameId(id, initialPetId)) : undefined
    initialPetId = 0
    return asked?.key ?? tabs.find(({ key }) => key === tab.value)?.key ?? ALL
  }

  async function showTab(key: string) {
    album.setCurrentTab(key)
    await album.ensureTabPhotos(key)
  }

  /** Photos that were published meanwhile tell where. */
  async function refreshPublishedPhotos() {
    const ids = album.consumePendingPhotoRefreshIds()
    try {
      await album.refreshPhotosByIds(ids)
    } catch (error) {
      log.error('刷新已发布照片状态失败:', error)
      album.markPendingPhotoRefreshIds(ids)
    }
  }

  async function refreshAll() {
    loading.value = true
    try {
      await Promise.all([album.fetchSummary(), album.refreshTab(tab.value)])
      await showTab(resolveTab())
    } finally {
      loading.value = false
    }
  }

  async function open() {
    loading.value = true
    album.consumePendingDataRefresh()
    album.resetPhotoTabs()
    await Promise.all([loadPets(), album.fetchSummary()])
    syncSelectedPet()
    album.setCurrentTab(resolveTab())
    await album.refreshTab(tab.value)
    openedIn = currentSession()
  }

  async function resume() {
    if (shouldReloadPets || !petOptions.value.length) await loadPets(shouldReloadPets)
    shouldReloadPets = false
    syncSelectedPet()
    if (album.consumePendingDataRefresh()) {
      album.resetPhotoTabs()
      await refreshAll()
    } else {
      await showTab(resolveTab())
    }
  }

  /** At every show: the first time everything, later what has changed. */
  async function show() {
    failed.value = false
    try {
      await (isReady() ? resume() : open())
      await refreshPublishedPhotos()
    } catch (error) {
      log.error(isReady() ? '恢复宠物相册页面失败:' : '加载宠物相册失败:', error)
      failed.value = true
    } finally {
      loading.value = false
    }
  }

  const attempt = (work: Promise<unknown>, message: string) => work.catch((error: unknown) => log.error(message, error))

  function published(payload: unknown) {
    const ids = normalizePhotoIds((payload as { albumPhotoIds?: number[] } | undefined)?.albumPhotoIds ?? [])
    if (!ids.length || !page.shown) return
    album.markPendingPhotoRefreshIds(ids)
    void refreshPublishedPhotos()
  }

  function leaveManaging() {
    deleteSheetVisible.value = false
    lastLongPressAt = 0
    album.setManageMode(false)
  }

  onLoad(query => {
    initialPetId = queryId(query.petId)
    bus.on('diaryPublished', published)
  })
  onHide(leaveManaging)
  onUnload(() => bus.off('diaryPublished', published))

  function tapItem(item: AlbumItem) {
    const afterLongPress = now() - lastLongPressAt < AFTER_LONG_PRESS
    lastLongPressAt = 0
    if (afterLongPress || isUploadTask(item)) return
    if (album.manageMode) {
      album.toggleSelection(item.id)
      if (!album.selectedCount) album.setManageMode(false)
      return
    }
    album.openViewer(tab.value, item.id)
    void navigateTo(withQuery('/pages/pet/album-preview', { id: item.id, tab: tab.value }))
  }

  function longPressItem(item: AlbumItem) {
    if (isUploadTask(item)) return
    lastLongPressAt = now()
    album.setManageMode(true)
    if (!album.selectedIds.includes(item.id)) album.toggleSelection(item.id)
  }

  function toggleAll() {
    if (!album.areAllVisibleSelected(tab.value)) return album.selectVisible(tab.value)
    album.unselectVisible(tab.value)
    if (!album.selectedCount) album.setManageMode(false)
  }

  function openDeleteSheet() {
    if (album.selectedCount) deleteSheetVisible.value = true
    else warn('请选择要删除的照片')
  }

  async function confirmDeletePhotos() {
    if (!album.selectedCount) return void (deleteSheetVisible.value = false)
    const ids = [...album.selectedIds]
    try {
      await apiClient.del('/pet-album/photos', { ids })
    } catch (error) {
      log.error('删除相册照片失败:', error)
      return void showAppToast({ title: '删除失败，请稍后重试', type: 'error' })
    }
    album.removePhotos(ids)
    leaveManaging()
    void showAppToast({ title: '删除成功', type: 'success' })
    await attempt(album.ensureTabPhotos(tab.value), '切换相册分类失败:')
  }

  function publishSelectedPhotos() {
    const photos = album.selectedPhotos
    if (!photos.length) return warn('请选择要发布的照片')
    if (photos.length > MOST_TO_PUBLISH) return warn(`养宠分享最多选择${MOST_TO_PUBLISH}张照片`)
    publishPhotos(album, photos)
  }

  return {
    album,
    petOptions,
    tab,
    items,
    state,
    moreText,
    deleteSheetVisible,
    uploads,
    show,
    refresh: () => attempt(refreshAll(), '刷新宠物相册失败:'),
    loadMore: () => isReady() && attempt(album.loadMoreTab(tab.value), '加载更多相册照片失败:'),
    changeTab: (key: string) => key !== tab.value && attempt(showTab(key), '切换相册分类失败:'),
    tapItem,
    longPressItem,
    toggleAll,
    openDeleteSheet,
    confirmDeletePhotos,
    publishSelectedPhotos,
    changeUploadPet(id: number) {
      const pet = petOptions.value.find(option => sameId(option.id, id))
      if (!pet) return
      auth.setSelectedPet(pet)
      album.setUploadPetId(pet.id)
    },
    addPet() {
      shouldReloadPets = true
      void navigateTo('/pages/pet/add')
    },
  }
}

/** Hands photos to the publish page; with the pet that all of them show, if it is one. */
export function publishPhotos(album: ReturnType<typeof usePetAlbumStore>, photos: PetAlbumPhoto[]) {
  const [first] = photos
  const onePet = photos.every(({ pet_id: petId }) => petId && petId === first?.pet_id)
  album.setPublishDraft({
    source: 'pet-album',
    images: photos.map(photo => photo.image_url),
    albumImages: photos.map(({ id, image_url: url }) => ({ id, url })),
    pet: onePet ? (first?.pet ?? null) : null,
  })
  void navigateTo('/pages/community/publish?from=petAlbum')
}
