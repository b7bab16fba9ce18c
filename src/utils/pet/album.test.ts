import { expect, it, vi } from 'vitest'

import { clampAlbumPageSize, groupPhotosByDate, mergeVisibleItems, newestFirst, type PetAlbumUploadItem } from './album'

const photo = (id: number, create_time?: string) => ({ id, image_url: '', create_time })

it('reads a page size from anything', () => {
  expect(['abc', 0, 250, '45'].map(clampAlbumPageSize)).toEqual([30, 1, 100, 45])
})

it.each<[today: string, groups: Record<string, string[]>]>([
  // A Sunday still belongs to the week before it.
  ['2024-06-16T12:00', { 今天: ['2024-06-16T00:00', '2030-01-01T00:00'], 本周: ['2024-06-10T00:00'], 本月: ['2024-06-09T23:59'] }],
  // The week reaches into the month before.
  ['2024-08-02T12:00', { 本周: ['2024-07-30T08:00'], 本月: [], '2024年7月': ['2024-07-28T08:00'], '2024年3月': ['2024-03-03T08:00'] }],
  ['2024-06-12T12:00', { 今天: ['', 'never'] }],
])('groups photos by date on %s', (today, groups) => {
  vi.useFakeTimers({ now: new Date(today), toFake: ['Date'] })
  const photos = Object.values(groups).flatMap(times => times.map((time, id) => photo(id, time)))
  const found = groupPhotosByDate(photos).map(({ label, items }) => [label, items.map(item => item.create_time)])
  expect(found).toEqual(Object.entries(groups).filter(([, times]) => times.length))
})

it('puts photos on their way among the saved ones, and those without a time last', () => {
  const upload = (localId: string, create_time: string) => ({ localId, id: null, create_time, is_upload_task: true }) as PetAlbumUploadItem
  const saved = newestFirst([photo(1), photo(2, '2024-06-01T08:00:00Z'), photo(3, '2024-06-03T08:00:00Z')])
  const merged = mergeVisibleItems([upload('old', '2024-05-01T08:00:00Z'), upload('same', '2024-06-01T08:00:00Z')], saved)
  expect(merged.map(item => item.id ?? item.localId)).toEqual([3, 'same', 2, 'old', 1])
})
