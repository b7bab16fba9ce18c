import { now } from '@/phone'

import { toPositiveId } from './ids'
import type { PetProfile } from './pet-profile'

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

/** In ms; a missing or unreadable time is the oldest. */
const timeOf = (item: AlbumItem) => new Date(item.create_time ?? NaN).getTime() || 0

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
  const recent: [number, string, string][] = [
    [startOf(today.getDate()), 'today', '今天'],
    [startOf(today.getDate() - ((today.getDay() + 6) % 7)), 'this_week', '本周'],
    [startOf(1), 'this_month', '本月'],
  ]

  const groups = new Map<string, AlbumDateGroup<Item>>()
  for (const item of items) {
    const time = new Date(item.create_time ?? NaN).getTime() || now()
    const date = new Date(time)
    const month = `${date.getFullYear()}年${date.getMonth() + 1}月`
    const [, key, label] = recent.find(([start]) => time >= start) ?? [0, month, month]
    const group = groups.get(key) ?? { key, label, items: [] }
    group.items.push(item)
    groups.set(key, group)
  }
  return [...groups.values()]
}
