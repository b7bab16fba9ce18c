import { groupPhotosByDate, isUploadTask, type AlbumItem } from '@/utils/pet/album'

export type AlbumRow = { key: string } & ({ kind: 'date'; label: string; count: number } | { kind: 'photos'; items: AlbumItem[] })

const COLUMNS = 3

export const keyOf = (item: AlbumItem) => (isUploadTask(item) ? item.localId : item.id)

/** The album as lines: each date, then its photos three by three. */
export const buildAlbumRows = (items: readonly AlbumItem[]): AlbumRow[] =>
  groupPhotosByDate(items).flatMap(({ key, label, items: photos }): AlbumRow[] => [
    { kind: 'date', key, label, count: photos.length },
    ...Array.from({ length: Math.ceil(photos.length / COLUMNS) }, (_, line): AlbumRow => {
      const cells = photos.slice(line * COLUMNS, (line + 1) * COLUMNS)
      return { kind: 'photos', key: `${key}-${keyOf(cells[0]!)}`, items: cells }
    }),
  ])
