import type { Row } from '@/utils/page/windowed-rows'
import { groupPhotosByDate, isUploadTask, type AlbumItem } from '@/utils/pet/album'

export type AlbumRow = Row & ({ kind: 'date'; label: string; count: number } | { kind: 'photos'; items: AlbumItem[] })

const COLUMNS = 3
/** As the grid draws them: three squares between the page's edges, with a gap between and below. */
const DATE_HEIGHT = 96
const EDGE = 24
const GAP = 8
const PHOTOS_HEIGHT = (750 - 2 * EDGE - 2 * GAP) / COLUMNS + GAP

export const keyOf = (item: AlbumItem) => (isUploadTask(item) ? item.localId : item.id)

/** The album as lines: each date, then its photos three by three. */
export const buildAlbumRows = (items: readonly AlbumItem[]): AlbumRow[] =>
  groupPhotosByDate(items).flatMap(({ key, label, items: photos }): AlbumRow[] => [
    { kind: 'date', key, label, count: photos.length, height: DATE_HEIGHT },
    ...Array.from({ length: Math.ceil(photos.length / COLUMNS) }, (_, line): AlbumRow => {
      const cells = photos.slice(line * COLUMNS, (line + 1) * COLUMNS)
      return { kind: 'photos', key: `${key}-${keyOf(cells[0]!)}`, items: cells, height: PHOTOS_HEIGHT }
    }),
  ])
