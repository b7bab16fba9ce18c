import { useAuthStore } from '@/stores/auth'
import { buildAuthorProfileUrl } from '@/utils/community/author'
import { getPostAuthorId, type CommunityPost, type PostAuthor } from '@/utils/community/post'
import { openPage } from '@/utils/page/navigation'
import { withQuery } from '@/utils/paths'

/** Somebody's profile; the viewer's own name leads to their own. */
export function openAuthorProfile(user: Partial<PostAuthor> & { user_id?: number }) {
  const id = user.id || user.user_id
  if (!id) return
  const isViewer = Number(useAuthStore().userInfo?.id) === Number(id)
  void openPage(isViewer ? '/pages/user/profile-edit' : buildAuthorProfileUrl({ ...user, id }))
}

/** From a community or a topic, where the viewer's own posts lead to the public profile too. */
export function openAuthorById(post: CommunityPost) {
  const userId = getPostAuthorId(post)
  if (userId) void openPage(withQuery('/pages/community/author-profile', { userId }))
}
