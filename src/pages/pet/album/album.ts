import { computed, ref } from 'vue'

import { log, navigateTo, onHide, onLoad, useBackEnds, usePage, useScrollPage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { usePetAlbumStore } from '@/stores/pet-album'
import { currentSession } from '@/utils/api/session'
import { showAppToast } from '@/utils/device/feedback'
import { latestRun } from '@/utils/latest'
import { onAppEvent } from '@/utils/page/events'
import type { ListState } from '@/utils/page/paged-list'
import { queryId, withQuery } from '@/utils/paths'
import { ALL, normalizePhotoIds, type PetAlbumPhoto } from '@/utils/pet/album'
import { fetchPets } from '@/utils/pet/pets'

import { publishPhotos, usePhotoDeletion } from '../photo-actions'

const MOST_TO_PUBLISH = 9

const sameId = (one?: number | string | null, other?: number | string | null) => Boolean(one) && String(one) === String(other)
const warn = (title: string) => void showAppToast({ title, type: 'warning' })

/** All album pages show what the store holds, and only the latest of them may fill it. */
const pages = latestRun()

/** The pet album: its tabs and photos, the selection, and what happens to it. */
export function usePetAlbum() {
  const album = usePetAlbumStore()
  const auth = useAuthStore()
  const page = usePage()
  const { toStart: scrollToStart } = useScrollPage()
  const { deleteSheetVisible, deleting, deletePhotos } = usePhotoDeletion()

  /** Tells of a tab that was never loaded; the others know of their own failures. */
  const pageFailed = ref(false)
  let givenPetId = 0
  let initialPetId = 0
  /** The tab that the user has tapped on this page. */
  let tappedTab = ''
  /** The session in which the album was opened; a sign-out empties the store. */
  let openedIn: number | undefined
  let isLatestPage = () => false
  let shouldReloadPets = false

  const tab = computed(() => album.currentTabKey)
  const items = computed(() => album.getVisibleItems(tab.value))
  const state = computed((): ListState => {
    const { loading, initialized, failed } = album.getTabState(tab.value)
    if (!initialized) return pageFailed.value && !loading ? 'failed' : 'loading'
    const more = album.hasMore(tab.value)
    if (!items.value.length) return loading ? 'loading' : more && failed ? 'failed' : 'empty'
    if (loading) return 'loadingMore'
    if (!more) return 'end'
    return failed ? 'moreFailed' : 'more'
  })

  const allSelected = computed(() => album.areAllVisibleSelected(tab.value))

  const isReady = () => openedIn === currentSession() && isLatestPage()

  /** What fails is logged, and the list offers to try again. */
  async function attempt(message: string, work: () => Promise<unknown>) {
    pageFailed.value = false
    try {
      await work()
    } catch (error) {
      log.error(message, error)
      pageFailed.value = true
    }
  }

  async function loadPetOptionsIfNeeded() {
    if (!shouldReloadPets && auth.petList.length) return
    auth.setPetList(await fetchPets())
    shouldReloadPets = false
  }

  function syncSelectedPet() {
    const byId = (id: number | string | null) => auth.petList.find(pet => sameId(pet.id, id))
    auth.setSelectedPet(byId(auth.selectedPetId) ?? byId(initialPetId) ?? auth.petList[0] ?? null)
    // Photos that wait for a pet that is gone ask for another.
    if (!byId(album.uploadState.petId)) album.setUploadPetId(null)
  }

  /** The tab that the page was asked for, once; then the last one, as long as it exists. */
  function resolveInitialTab(): string {
    const tabs = album.tabItems
    const asked = tabs.find(({ id }) => sameId(id, initialPetId))
    initialPetId = 0
    return asked?.key ?? tabs.find(({ key }) => key === tab.value)?.key ?? ALL
  }

  async function showTab(key: string) {
    album.setCurrentTab(key)
    const photos = await album.ensureTabPhotos(key)
    // After a delete there may be too few to scroll on to the next.
    if (photos.length < album.getTabState(key).limit) await album.loadMoreTab(key)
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

  async function refreshCurrentTabData() {
    await Promise.all([album.fetchSummary(), album.refreshTab(tab.value)])
    await showTab(resolveInitialTab())
  }

  async function initializePage() {
    const isLatest = pages.begin()
    isLatestPage = isLatest
    initialPetId = givenPetId
    album.consumePendingDataRefresh()
    album.resetPhotoTabs()
    await Promise.all([loadPetOptionsIfNeeded(), album.fetchSummary()])
    if (!isLatest()) return
    syncSelectedPet()
    const initial = resolveInitialTab()
    album.setCurrentTab(album.tabItems.find(({ key }) => key === tappedTab)?.key ?? initial)
    await album.refreshTab(tab.value)
    if (!isLatest()) return
    openedIn = currentSession()
    await refreshPublishedPhotos()
  }

  const loadAll = () => attempt('加载宠物相册失败:', initializePage)

  async function resumePage() {
    await loadPetOptionsIfNeeded()
    syncSelectedPet()
    if (album.consumePendingDataRefresh()) {
      album.resetPhotoTabs()
      await refreshCurrentTabData()
    } else {
      await showTab(resolveInitialTab())
    }
    await refreshPublishedPhotos()
  }

  function published(payload: unknown) {
    const ids = normalizePhotoIds((payload as { albumPhotoIds?: number[] } | undefined)?.albumPhotoIds ?? [])
    if (!ids.length || !page.shown) return
    album.markPendingPhotoRefreshIds(ids)
    void refreshPublishedPhotos()
  }

  onLoad(query => {
    givenPetId = queryId(query.petId)
  })
  onHide(() => {
    deleteSheetVisible.value = false
    album.setManageMode(false)
  })
  onAppEvent('diaryPublished', published)
  useBackEnds(
    () => album.manageMode,
    () => album.setManageMode(false),
  )

  /** An empty selection ends manage mode. */
  function endManagingIfDone() {
    if (!album.selectedCount) album.setManageMode(false)
  }

  return {
    album,
    tab,
    items,
    state,
    allSelected,
    deleteSheetVisible,
    deleting,
    scrollToStart,

    /** At every show: the first time everything, later what has changed. */
    show: () => (isReady() ? attempt('恢复宠物相册页面失败:', resumePage) : loadAll()),
    refresh: () => (isReady() ? attempt('刷新宠物相册失败:', refreshCurrentTabData) : loadAll()),
    async loadMore() {
      if (album.hasMore(tab.value)) await attempt('加载更多相册照片失败:', () => album.loadMoreTab(tab.value))
    },

    handleTabChange(key: string) {
      tappedTab = key
      if (key === tab.value) return
      scrollToStart()
      void attempt('切换相册分类失败:', () => showTab(key))
    },

    handleItemTap({ id }: PetAlbumPhoto) {
      if (album.manageMode) {
        album.toggleSelection(id)
        endManagingIfDone()
        return
      }
      album.openViewer(tab.value, id)
      void navigateTo(withQuery('/pages/pet/album-preview', { id, tab: tab.value }))
    },

    handleItemLongPress({ id }: PetAlbumPhoto) {
      album.setManageMode(true)
      if (!album.selectedIds.includes(id)) album.toggleSelection(id)
    },

    toggleAll() {
      if (!allSelected.value) return album.selectVisible(tab.value)
      album.unselectVisible(tab.value)
      endManagingIfDone()
    },

    openDeleteSheet() {
      if (album.selectedCount) deleteSheetVisible.value = true
      else warn('请选择要删除的照片')
    },

    async confirmDeletePhotos() {
      if (!album.selectedCount) {
        deleteSheetVisible.value = false
        return
      }
      if (!(await deletePhotos([...album.selectedIds]))) return
      album.setManageMode(false)
      void showAppToast({ title: '删除成功', type: 'success' })
      await attempt('切换相册分类失败:', () => showTab(tab.value))
    },

    publishSelectedPhotos() {
      const photos = album.selectedPhotos
      if (!photos.length) return warn('请选择要发布的照片')
      if (photos.length > MOST_TO_PUBLISH) return warn(`养宠分享最多选择${MOST_TO_PUBLISH}张照片`)
      publishPhotos(photos)
    },

    changeUploadPet(id: number | string) {
      const pet = auth.petList.find(option => sameId(option.id, id))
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
