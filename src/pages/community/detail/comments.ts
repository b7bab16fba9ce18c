import { apiClient } from '@/utils/api/client'
import type { CommentItem, CommentsAnswer, CommentSectionHost, RepliesAnswer } from '@/utils/community/comments'
import type { MentionUser } from '@/utils/community/mentions'
import { apiPath } from '@/utils/paths'

/** The comments of one post. */
export const commentsOfPost = (postId: string): Required<CommentSectionHost> => ({
  loadComments: ({ page, limit }) =>
    apiClient.get<CommentsAnswer>(apiPath`/community/posts/${postId}/comments`, { page, limit, sort: 'new' }),
  loadReplies: ({ id }, { page, limit }) => apiClient.get<RepliesAnswer>(apiPath`/community/comments/${id}/replies`, { page, limit }),
  // The section tells of a failure itself, and keeps the text.
  createComment: payload =>
    apiClient.post<{ comment?: CommentItem }>(apiPath`/community/posts/${postId}/comments`, payload, true, { silentError: true }),
  toggleLike: ({ id, viewer_reaction, is_liked }) =>
    apiClient.post<{ isLiked?: boolean }>(apiPath`/community/comments/${id}/like`, {
      reaction: viewer_reaction === 'up' || is_liked ? 'none' : 'up',
    }),
  deleteComment: ({ id }) => apiClient.del(apiPath`/community/comments/${id}`),
  fetchMentionUsers: ({ limit }) => apiClient.get<{ users?: MentionUser[] }>(apiPath`/community/posts/${postId}/mention-users`, { limit }),
})
