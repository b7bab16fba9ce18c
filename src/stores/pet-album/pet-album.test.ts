import { expect, it, vi } from 'vitest'

import type { PetAlbumPhoto } from '@/utils/pet/album'

import { startApp } from '../../../test/start-app'

// Any page will do; this one asks for nothing.
vi.mock('@/pages/doc/webview.vue', () => ({ default: { render: () => null } }))

async function start() {
  const app = await startApp({ signedIn: '艾米', open: '/pages/doc/webview' })
  const { usePetAlbumStore } = await import('.')
  const { apiClient } = await import('@/utils/api/client')
  const album = usePetAlbumStore()
  /** What a call of the store gives, once everything has moved. */
  async function done<Result>(call: Promise<Result>): Promise<Result> {
    await app.settle()
    return call
  }
  await done(album.fetchSummary())
  await done(album.refreshTab('all'))
  return { ...app, album, apiClient, done }
}

const idsOf = (photos: PetAlbumPhoto[]) => photos.map(({ id }) => id)

it('passes over no photo after a delete', async () => {
  const { album, apiClient, done } = await start()
  const { count } = album.summary.tabs.all
  const gone = idsOf(album.getTabState('all').items.slice(5, 15))
  await done(apiClient.del('/pet-album/photos', { ids: gone }))
  album.removePhotos(gone)
  expect(album.getTabState('all')).toMatchObject({ total: count - 10, items: { length: 20 } })

  for (let page = 0; album.hasMore('all') && page < 10; page += 1) await done(album.loadMoreTab('all'))
  const held = idsOf(album.getTabState('all').items)
  expect([held.length, new Set(held).size]).toEqual([count - 10, count - 10])
  expect(album.hasMore('all')).toBe(false)
})

it('takes no answer from before a delete', async () => {
  const { album, apiClient, done, hold, settle } = await start()
  const { count } = album.summary.tabs.all
  const gone = idsOf(album.getTabState('all').items)
  const late = [hold('GET /pet-album/photos'), hold('GET /pet-album/summary')]
  const refreshed = Promise.all([album.refreshTab('all'), album.fetchSummary()])
  await Promise.all(late.map(({ arrived }) => arrived))
  await done(apiClient.del('/pet-album/photos', { ids: gone }))
  album.removePhotos(gone)
  for (const { release } of late) release()
  await settle()
  await refreshed
  expect(idsOf(album.getTabState('all').items).filter(id => gone.includes(id))).toEqual([])
  expect(album.summary.tabs.all.count).toBe(count - gone.length)
})

it('ends when a page brings nothing new, whatever the total says', async () => {
  const { album, answer, done } = await start()
  const items = album.getTabState('all').items.slice(0, 30)
  answer('GET /pet-album/photos', () => ({ items, pagination: { page: 2, limit: 30, total: 99 } }))
  await done(album.loadMoreTab('all'))
  expect({ items: album.getTabState('all').items.length, hasMore: album.hasMore('all') }).toEqual({ items: 30, hasMore: false })
})

it('keeps what is loaded when a page fails, and asks once at a time', async () => {
  const { album, answer, requests, done } = await start()
  const before = idsOf(album.getTabState('all').items)
  answer('GET /pet-album/photos', () => new Error('offline'))
  const asked = requests('GET', '/pet-album/photos').length
  const both = await done(Promise.allSettled([album.loadMoreTab('all'), album.loadMoreTab('all')]))
  expect(both.map(({ status }) => status)).toEqual(['rejected', 'fulfilled'])
  expect(requests('GET', '/pet-album/photos')).toHaveLength(asked + 1)
  expect(album.getTabState('all')).toMatchObject({ loading: false, items: { length: before.length } })
  expect(album.hasMore('all')).toBe(true)
})

it('counts new and deleted photos in every tab that shows them', async () => {
  const { album, done } = await start()
  const { all, pets } = album.summary.tabs
  const key = pets[0]!.key
  await done(album.ensureTabPhotos(key))
  const create_time = new Date().toISOString()
  album.mergeCreatedPhotos([
    { id: 90_001, image_url: 'a', pet_id: pets[0]!.id, create_time },
    { id: 90_002, image_url: 'b', pet_id: 77, pet: { id: 77, name: '' }, create_time },
  ])
  expect(album.tabItems.find(tab => tab.key === '77')).toMatchObject({ label: '未命名宠物', count: 1 })
  expect(album.getTabState(key)).toMatchObject({ total: pets[0]!.count + 1, items: { 0: { id: 90_001 } } })

  album.mergeCreatedPhotos([{ id: 90_002, image_url: 'b', pet_id: 77, create_time }])
  expect(album.summary.tabs.all.count).toBe(all.count + 2)
  album.removePhotos('90001, 90002, 123456789')
  expect(album.summary.tabs.all.count).toBe(all.count)
  expect(album.tabItems.find(tab => tab.key === '77')?.count).toBe(0)
  expect(album.getTabState(key).total).toBe(pets[0]!.count)
})

it('goes back to all photos when the last one without a pet is deleted', async () => {
  const { album, done } = await start()
  album.setCurrentTab('uncategorized')
  await done(album.fetchTabPhotos('uncategorized', { limit: 100 }))
  album.selectVisible('uncategorized')
  expect(album.areAllVisibleSelected('uncategorized')).toBe(true)
  album.removePhotos(album.selectedIds)
  expect([album.currentTabKey, album.selectedCount]).toEqual(['all', 0])
  expect(album.tabItems.map(({ key }) => key)).not.toContain('uncategorized')
})

it('hands over a draft once, and keeps the marks in order', async () => {
  const { album } = await start()
  album.setPublishDraft({ source: 'pet-album', images: ['a'] })
  expect([album.consumePublishDraft()?.source, album.consumePublishDraft()]).toEqual(['pet-album', null])
  album.markPendingPhotoRefreshIds([7])
  album.markPendingPhotoRefreshIds('4,4, 7')
  expect([album.consumePendingPhotoRefreshIds(), album.consumePendingPhotoRefreshIds()]).toEqual([[7, 4], []])
})
