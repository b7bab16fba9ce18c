import { bus } from '@/phone'
import { onAppEvent } from '@/utils/page/events'
import { fieldsOf } from '@/utils/record'

import type { CommunityPost } from './post'

const CHANGED = 'community:post-changed'
const BLOCKED = 'community:author-blocked'

type PostChange = Pick<CommunityPost, 'id'> & Partial<CommunityPost>

/** The viewer has liked, voted or commented: the other open pages with this post show it too. */
export const tellPostChange = (change: PostChange) => bus.emit(CHANGED, change)

/** Keeps the posts of a page in step with what the viewer does to them, on this page or another. */
export const followPostChanges = (posts: () => CommunityPost[], changed = () => {}) =>
  onAppEvent(CHANGED, change => {
    const post = posts().find(({ id }) => id === fieldsOf(change).id)
    if (!post) return
    Object.assign(post, change)
    changed()
  })

/** For the pages below the one on which the viewer has blocked somebody. */
export const tellAuthorBlocked = (authorId: number) => bus.emit(BLOCKED, authorId)
export const onAuthorBlocked = (listener: (authorId: number) => void) => onAppEvent(BLOCKED, id => listener(Number(id)))
