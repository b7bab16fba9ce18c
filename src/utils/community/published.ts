import { bus } from '@/phone'
import { usePetAlbumStore } from '@/stores/pet-album'

import { toPositiveId } from '../ids'

/** What "diaryPublished" says after a post or a diary entry was saved or deleted. */
export interface DiaryPublishedPayload {
  postId: number | string | null
  albumPhotoIds: number[]
}

/** Pages with posts load them anew, and the album reads the photos again that the post shows. */
export function emitDiaryPublished(postId?: number | string | null, albumPhotoIds: unknown[] = []) {
  const ids = [...new Set(albumPhotoIds.map(toPositiveId))].filter(id => id !== null)
  if (ids.length) usePetAlbumStore().markPendingPhotoRefreshIds(ids)
  bus.emit('diaryPublished', { postId: postId || null, albumPhotoIds: ids } satisfies DiaryPublishedPayload)
}
