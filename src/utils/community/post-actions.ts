import { apiClient } from '@/utils/api/client'
import { apiPath } from '@/utils/paths'
import { blockUser, unblockUser } from '@/utils/user/blocks'

import { getPostAuthorId, type CommunityPoll, type CommunityPost, type PollOption } from './post'
import { tellPostChange, tellPostDeleted } from './post-changes'

/** The answer holds the whole poll anew. */
export async function votePoll(postId: CommunityPost['id'], option: PollOption): Promise<CommunityPoll | undefined> {
  const answer = await apiClient.post<{ poll?: CommunityPoll }>(
    apiPath`/community/posts/${postId}/poll/vote`,
    { option_id: option.id },
    true,
  )
  return answer?.poll
}

/** All open pages show how the poll stands by now. */
export async function refreshPoll(id: CommunityPost['id']) {
  const { post } = await apiClient.get<{ post: CommunityPost }>(apiPath`/community/posts/${id}`, {}, false, { silentError: true })
  tellPostChange({ id, poll: post.poll })
}

/** It leaves all open pages. */
export async function deletePost({ id }: Pick<CommunityPost, 'id'>) {
  await apiClient.del(apiPath`/community/posts/${id}`)
  tellPostDeleted(id)
}

/** Blocks the post's author, or ends the block. */
export async function toggleAuthorBlock(post: CommunityPost) {
  const authorId = getPostAuthorId(post)
  if (!authorId) throw new Error('the post names no author')
  const blocked = !post.author?.is_blocked
  await (blocked ? blockUser : unblockUser)(authorId)
  return { authorId, blocked }
}
