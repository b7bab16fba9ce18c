import { watch } from 'vue'

import { bus } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { onAppEvent } from '@/utils/page/events'
import { onRelationChange } from '@/utils/user/relation'

import type { CommunityGroup } from './groups'
import { getPostAuthorId, type CommunityPost } from './post'

const POST = 'community:post-changed'
const DELETED = 'community:post-deleted'
const COMMUNITY = 'community:community-changed'

type PostChange = Pick<CommunityPost, 'id'> & Partial<CommunityPost>
type CommunityChange = Pick<CommunityGroup, 'id' | 'viewer_membership'> & Partial<CommunityGroup>

/** The viewer has liked, voted or commented: the other open pages with this post show it too. */
export const tellPostChange = (change: PostChange) => bus.emit(POST, change)
export const onPostChange = (listener: (change: PostChange) => unknown) => onAppEvent(POST, change => listener(change as PostChange))

export const tellPostDeleted = (id: CommunityPost['id']) => bus.emit(DELETED, id)
export const onPostDeleted = (listener: (id: CommunityPost['id']) => unknown) =>
  onAppEvent(DELETED, id => listener(id as CommunityPost['id']))

/** The viewer has joined or left it. */
export const tellCommunityChange = (change: CommunityChange) => bus.emit(COMMUNITY, change)
export const onCommunityChange = (listener: (change: CommunityChange) => unknown) =>
  onAppEvent(COMMUNITY, change => listener(change as CommunityChange))

/** Keeps the posts of a page in step with what the viewer does to them, to their writers and communities, on this page or another. */
export function followPostChanges(posts: () => CommunityPost[], changed: () => unknown) {
  function change(concerns: (post: CommunityPost) => unknown, patch: (post: CommunityPost) => unknown) {
    const concerned = posts().filter(concerns)
    for (const post of concerned) patch(post)
    if (concerned.length) changed()
  }

  onPostChange(({ id, ...fields }) =>
    change(
      post => post.id === id,
      post => Object.assign(post, fields),
    ),
  )
  onRelationChange(({ id, ...relation }) =>
    change(
      post => post.author && getPostAuthorId(post) === id,
      post => Object.assign(post.author!, relation),
    ),
  )
  const auth = useAuthStore()
  watch([() => auth.userInfo?.nickname, () => auth.userInfo?.avatar], ([nickname, avatar]) =>
    change(
      post => post.author && getPostAuthorId(post) === Number(auth.userInfo?.id),
      // The user's record may lack what the post has.
      post => Object.assign(post.author!, nickname && { nickname }, avatar && { avatar }),
    ),
  )
  onCommunityChange(({ id, viewer_membership }) =>
    change(
      post => Number(post.community?.id) === id,
      post => (post.community!.viewer_membership = viewer_membership),
    ),
  )
}
