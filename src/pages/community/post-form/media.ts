import { normalizeImagesList } from '@/utils/community/images'
import { toPositiveId } from '@/utils/ids'
import { recordsOf } from '@/utils/record'

export const MOST_IMAGES = 9

/** A photo of the pet album behind a picture of the post. */
export interface AlbumImage {
  id: number
  url: string
}

const addressOf = (image: string) => image.trim().split('?')[0]!.split('#')[0]!
export const isSameImage = (one: string, other: string) => addressOf(one) !== '' && addressOf(one) === addressOf(other)

/** Everything else is a file on this phone, which has to be uploaded. */
export const isRemoteImage = (image: string) => /^https?:\/\//.test(image.trim()) && !/^https?:\/\/tmp\//.test(image.trim().toLowerCase())

export const normalizeAlbumImages = (list: unknown): AlbumImage[] =>
  recordsOf(list)
    .map(({ id, url }) => ({ id: toPositiveId(id) ?? 0, url: typeof url === 'string' ? url.trim() : '' }))
    .filter(({ id, url }) => id && url)

/** What a draft brings along: its pictures, or those of the album, and the album photos among them. */
export function resolveDraftMedia({ images, albumImages }: { images?: unknown; albumImages?: unknown }) {
  const album = normalizeAlbumImages(albumImages)
  const given = normalizeImagesList(images)
  const kept = (given.length ? given : album.map(({ url }) => url)).slice(0, MOST_IMAGES)
  return { images: kept, albumImages: album.filter(({ url }) => kept.some(image => isSameImage(url, image))) }
}

export const getActiveAlbumPhotoIds = (albumImages: AlbumImage[], images: string[]) =>
  albumImages.filter(({ url }) => images.some(image => isSameImage(url, image))).map(({ id }) => id)
