import { now } from '@/phone'
import { momentOf } from '@/utils/dates'
import { toPositiveId } from '@/utils/ids'

import type { PetProfile } from './profile'

export interface PetAlbumPhoto {
  id: number
  image_url: string
  /** Empty, null or 0: the photo belongs to no pet. */
  pet_id?: number | null
  pet?: PetProfile | null
  create_time?: string
  /** Tells where the photo was published. */
  published_info?: { source_text?: string } | null
}

/** A photo on its way into the album. */
export interface PetAlbumUploadItem {
  localId: string
  id: null
  /** The local path at first, the uploaded address once the file is there. */
  image_url: string
  filePath: string
  preview: string
  pet_id: number | null
  uploadStatus: 'pending' | 'uploading' | 'success' | 'error'
  progress: number
  error: string
  create_time: string
  is_upload_task: true
}

export type AlbumItem = PetAlbumPhoto | PetAlbumUploadItem

export interface AlbumTab {
  key: string
  label: string
  count: number
  id?: number
  pet?: PetProfile
}

export interface PetAlbumSummary {
  tabs: { all: AlbumTab; pets: AlbumTab[]; uncategorized: AlbumTab | null }
}

export interface AlbumDateGroup<Item = AlbumItem> {
  key: string
  label: string
  items: Item[]
}

export const ALL = 'all'
export const UNCATEGORIZED = 'uncategorized'
const PAGE_SIZE = 30
const MOST_A_PAGE = 100

export const isUploadTask = (item: AlbumItem): item is PetAlbumUploadItem => 'is_upload_task' in item

export function clampAlbumPageSize(value: unknown): number {
  const size = Number.parseInt(String(value), 10)
  return Number.isNaN(size) ? PAGE_SIZE : Math.min(MOST_A_PAGE, Math.max(1, size))
}

/** The ids of a list, of a text with commas, or of one value: each once, in order. */
export function normalizePhotoIds(value: unknown): number[] {
  const parts: unknown[] = Array.isArray(value) ? value : typeof value === 'string' ? value.split(',') : [value]
  return [...new Set(parts.map(toPositiveId).filter(id => id !== null))]
}

export function dedupePhotosById(photos: readonly PetAlbumPhoto[] = []): PetAlbumPhoto[] {
  const byId = new Map<number, PetAlbumPhoto>()
  for (const photo of photos) {
    const id = toPositiveId(photo?.id)
    if (id && !byId.has(id)) byId.set(id, photo)
  }
  return [...byId.values()]
}

const times = new WeakMap<AlbumItem, number>()

/** In ms; a missing or unreadable time is the oldest. Read once: an album asks for thousands of them at every change. */
function timeOf(item: AlbumItem): number {
  const known = times.get(item)
  if (known !== undefined) return known
  const time = momentOf(item.create_time) || 0
  times.set(item, time)
  return time
}

export const newestFirst = <Item extends AlbumItem>(items: readonly Item[]): Item[] => items.toSorted((a, b) => timeOf(b) - timeOf(a))

/** Photos on their way stand among the saved ones by their time. */
export function mergeVisibleItems(uploads: readonly PetAlbumUploadItem[], photos: readonly PetAlbumPhoto[]): AlbumItem[] {
  if (!uploads.length) return [...photos]
  const waiting = newestFirst(uploads)
  const merged: AlbumItem[] = []
  for (const photo of photos) {
    while (waiting[0] && timeOf(waiting[0]) >= timeOf(photo)) merged.push(waiting.shift()!)
    merged.push(photo)
  }
  return [...merged, ...waiting]
}

/** Today, this week, this month, then month by month. */
export function groupPhotosByDate<Item extends AlbumItem>(items: readonly Item[]): AlbumDateGroup<Item>[] {
  const today = new Date(now())
  const startOf = (day: number) => new Date(today.getFullYear(), today.getMonth(), day).getTime()
  const recent: Period[] = [
    { from: startOf(today.getDate()), key: 'today', label: '今天' },
    { from: startOf(today.getDate() - ((today.getDay() + 6) % 7)), key: 'this_week', label: '本周' },
    { from: startOf(1), key: 'this_month', label: '本月' },
  ]

  const groups = new Map<string, AlbumDateGroup<Item>>()
  let group: AlbumDateGroup<Item> | undefined
  let from = 0
  let before = 0
  for (const item of items) {
    const time = timeOf(item) || today.getTime()
    // Most photos belong where the one before did: asking the calendar for each of thousands would hold up a scroll.
    if (!group || time < from || time > before) {
      const period = recent.find(one => time >= one.from) ?? monthOf(new Date(time))
      group = groups.get(period.key) ?? { key: period.key, label: period.label, items: [] }
      groups.set(period.key, group)
      from = period.from
    }
    before = time
    group.items.push(item)
  }
  return [...groups.values()]
}

interface Period {
  from: number
  key: string
  label: string
}

function monthOf(date: Date): Period {
  const [year, month] = [date.getFullYear(), date.getMonth()]
  const name = `${year}年${month + 1}月`
  return { from: new Date(year, month, 1).getTime(), key: name, label: name }
}
