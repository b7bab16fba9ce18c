import { apiClient } from '@/utils/api/client'
import { showAppModal } from '@/utils/device/feedback'
import { mayAct } from '@/utils/page/sign-in'
import { blockUser, unblockUser } from '@/utils/user/blocks'

import { apiPath } from '../paths'
import { getBlockConfirmCopy, getPostAuthorId, type CommunityPoll, type CommunityPost, type PollOption } from './post'

/** The answer holds the whole poll anew. */
export async function votePoll(postId: CommunityPost['id'], option: PollOption): Promise<CommunityPoll | undefined> {
  const answer = await apiClient.post<{ poll?: CommunityPoll }>(
    apiPath`/community/posts/${postId}/poll/vote`,
    { option_id: option.id },
    true,
  )
  return answer?.poll
}

/** Asks first; answers whether the post is gone. */
export async function deletePost({ id }: Pick<CommunityPost, 'id'>): Promise<boolean> {
  const { confirm } = await showAppModal({
    title: '确认删除',
    content: '删除后无法恢复，确认删除这条分享吗？',
    confirmText: '删除',
    confirmColor: '#ff3b30',
  })
  if (confirm) await apiClient.del(apiPath`/community/posts/${id}`)
  return confirm
}

/** Blocks the post's author or ends the block. Asks first, and answers nothing when the viewer stepped back. */
export async function toggleAuthorBlock(post: CommunityPost): Promise<{ authorId: number; blocked: boolean } | undefined> {
  const authorId = getPostAuthorId(post)
  if (!mayAct() || !authorId) return undefined
  const wasBlocked = post.author?.is_blocked ?? false
  const { label, content } = getBlockConfirmCopy(wasBlocked)
  const { confirm } = await showAppModal({ title: label, content })
  if (!confirm) return undefined
  await (wasBlocked ? unblockUser : blockUser)(authorId)
  return { authorId, blocked: !wasBlocked }
}
