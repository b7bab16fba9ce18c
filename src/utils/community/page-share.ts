import { onSharePage } from '@/phone'

import { withQuery } from '../paths'
import { SHARE_FALLBACK_TITLE } from './share-link'

/** What a page with posts hands to a chat: the post in the share sheet, else the page itself. */
export function usePostShare(ownShare: () => { title: string; path: string; imageUrl?: string }) {
  onSharePage(({ from, data = {} }) => {
    const page = ownShare()
    if (from !== 'button') return page
    const { postId, shareTitle, shareImage } = data as { postId?: number; shareTitle?: string; shareImage?: string }
    return {
      title: shareTitle || SHARE_FALLBACK_TITLE,
      path: postId ? withQuery('/pages/community/detail', { id: postId }) : page.path,
      imageUrl: shareImage || page.imageUrl || '/static/icons/empty-community.svg',
    }
  })
}
