import type { CommentSectionHost } from '@/utils/community/comments'

export interface CommentSectionProps extends CommentSectionHost {
  /** What is commented on; nothing loads without it. */
  targetId?: number | string
  /** Comments on a food brand carry stars, and load page by page. */
  variant?: 'community' | 'food-brand'
  initialTotal?: number
  currentUserId?: number | string
  isLoggedIn?: boolean
  emptyText?: string
  commentPlaceholder?: string
  /** In place of the text field while nobody is signed in. */
  loginEntryText?: string
  /** Without the bar at the bottom; replies have their own. */
  hideDock?: boolean
  commentPageSize?: number
  replyPageSize?: number
  /** -1 sets no limit. */
  maxLength?: number
  /** The keyboard's confirm key sends. */
  enterSend?: boolean
  enableMention?: boolean
  enableReport?: boolean
  enableProfile?: boolean
}

/** What the two kinds of comments say differently. */
export const words = {
  community: {
    copied: '内容已复制',
    deleteColor: '#F56C6C',
    moreReplies: (left: number) => (left ? `查看更多回复（剩余${left}条）` : '查看更多回复'),
    replyTo: (name: string) => (name ? `回复 ${name}...` : '说点什么...'),
  },
  'food-brand': {
    copied: '已复制',
    deleteColor: '#e53935',
    moreReplies: (left: number) => (left ? `展开 ${left} 条回复` : '展开更多回复'),
    replyTo: (name: string) => `回复 ${name || '评论'}`,
  },
}
