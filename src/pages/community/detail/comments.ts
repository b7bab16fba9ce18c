import { apiClient } from '@/utils/api/client'
import { currentSession } from '@/utils/api/session'
import type { CommentItem, CommentsAnswer, CommentSectionHost, RepliesAnswer } from '@/utils/community/comments'
import type { MentionUser } from '@/utils/community/mentions'
import { apiPath } from '@/utils/paths'

/** The comments of one post. */
export function commentsOfPost(postId: string): Required<CommentSectionHost> {
  const ask = async ({ page, limit }: { page: number; limit: number }, silentError = false) =>
    apiClient.get<CommentsAnswer | undefined>(apiPath`/community/posts/${postId}/comments`, { page, limit, sort: 'new' }, false, {
      silentError,
    })

  // The first ones come beside the post, not after it. If they don't, the section asks again and tells of a failure.
  const session = currentSession()
  let early = postId ? ask({ page: 1, limit: 20 }, true).catch(() => undefined) : undefined

  return {
    async loadComments(asked) {
      const first = session === currentSession() ? early : undefined
      early = undefined
      return (await first) ?? ask(asked)
    },
    loadReplies: ({ id }, { page, limit }) => apiClient.get<RepliesAnswer>(apiPath`/community/comments/${id}/replies`, { page, limit }),
    // The section tells of a failure itself, and keeps the text.
    createComment: payload =>
      apiClient.post<{ comment?: CommentItem }>(apiPath`/community/posts/${postId}/comments`, payload, true, { silentError: true }),
    toggleLike({ id, viewer_reaction, is_liked }) {
      const reaction = viewer_reaction === 'up' || is_liked ? 'none' : 'up'
      return apiClient.post<{ isLiked?: boolean }>(apiPath`/community/comments/${id}/like`, { reaction }, false, { repeatable: true })
    },
    deleteComment: ({ id }) => apiClient.del(apiPath`/community/comments/${id}`),
    fetchMentionUsers: ({ limit }) =>
      apiClient.get<{ users?: MentionUser[] }>(apiPath`/community/posts/${postId}/mention-users`, { limit }, false, { silentError: true }),
  }
}
