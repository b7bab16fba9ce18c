import { now } from '@/phone'
import { momentOf } from '@/utils/dates'
import { toNumber } from '@/utils/numbers'
import { recordsOf } from '@/utils/record'
import { type IpLocation, resolveIpLocationLabel } from '@/utils/user/ip-location'

import { buildMentionSegments, type MentionSegment, type MentionUser } from './mentions'
import type { PostAuthor } from './post'
import { formatCommentTime } from './post-display'

/** A comment or a reply as the backend sends it. */
export interface CommentItem {
  id: number
  /** Of a reply: the comment it stands under. There are two levels only. */
  parent_id?: number
  user_id?: number
  author?: PostAuthor
  content?: string
  create_time?: string
  ip_location?: IpLocation | string
  is_anonymous?: boolean
  is_liked?: boolean
  like_count?: number
  viewer_reaction?: string
  reply_count?: number
  /** The first of them. */
  replies?: CommentItem[]
  /** Nickname of whom a reply answers. */
  reply_to_user?: string
  mention_users?: MentionUser[]
  /** "pending" while it is under review. */
  audit_status?: string
  /** What the writer gave a food brand, 0 to 5. */
  rating?: number
}

/** What a new comment sends. */
export interface CommentPayload {
  content: string
  mention_user_ids?: number[]
  parent_id?: number
  reply_to_user?: string
}

export interface CommentCountChange {
  total: number
  delta: number
  /** The change of what everybody sees: 0 while a new comment is under review. */
  countedDelta: number
}

export interface CommentsAnswer {
  comments?: CommentItem[]
  pagination?: { page?: number; pages?: number; total?: number }
}

export interface RepliesAnswer {
  replies?: CommentItem[]
  pagination?: { total?: number }
}

/** Where comments come from and go to. What the host leaves out, the section doesn't offer. */
export interface CommentSectionHost {
  loadComments?(asked: { page: number; limit: number; reset: boolean }): Promise<CommentsAnswer | undefined>
  loadReplies?(comment: CommentItem, asked: { page: number; limit: number }): Promise<RepliesAnswer | undefined>
  createComment?(payload: CommentPayload): Promise<CommentItem | { comment?: CommentItem } | undefined>
  toggleLike?(comment: CommentItem): Promise<{ isLiked?: boolean } | undefined>
  deleteComment?(comment: CommentItem): Promise<{ deleted_count?: number; counted_count?: number } | undefined>
  fetchMentionUsers?(asked: { limit: number }): Promise<{ users?: MentionUser[] } | MentionUser[] | undefined>
}

/** A comment as the section holds and draws it. */
export interface ShownComment extends CommentItem {
  replies: ShownComment[]
  reply_count: number
  /** The last page of its replies that was loaded. */
  reply_page: number
  reply_loading: boolean
  reply_has_more: boolean
  display_time: string
  display_ip_location: string
  display_name: string
  author_is_vip: boolean
  mention_segments: MentionSegment[]
}

export const isOwnComment = ({ user_id, author }: CommentItem, viewer?: number | string) => {
  const writer = user_id ?? author?.id
  return Boolean(viewer && writer) && Number(viewer) === Number(writer)
}

export function isCommentVip(author: CommentItem['author']): boolean {
  if (typeof author?.is_vip === 'boolean') return author.is_vip
  return Number(author?.vip_status) === 1 && (momentOf(author?.vip_expire_time) || Infinity) > now()
}

export function normalizeCommentItem(item: CommentItem, withMentions = false, isReply = Boolean(item.parent_id)): ShownComment {
  const replies = recordsOf<CommentItem>(item.replies).map(reply => normalizeCommentItem(reply, withMentions, true))
  const reply_count = Math.max(toNumber(item.reply_count), replies.length)
  const name = item.author?.nickname || '匿名用户'
  const content = String(item.content ?? '')
  return {
    ...item,
    replies,
    reply_count,
    reply_page: 1,
    reply_loading: false,
    reply_has_more: reply_count > replies.length,
    is_liked: Boolean(item.is_liked) || item.viewer_reaction === 'up',
    display_time: formatCommentTime(item.create_time),
    display_ip_location: resolveIpLocationLabel(item.ip_location),
    display_name: isReply && item.reply_to_user ? `${name} 回复 ${item.reply_to_user}` : name,
    author_is_vip: isCommentVip(item.author),
    mention_segments: buildMentionSegments(content, withMentions ? recordsOf<MentionUser>(item.mention_users) : []),
  }
}

/** A size that a host gave, or the usual one for anything that is none. */
export const pageSizeOf = (value: unknown, usual: number) =>
  Math.floor(Number(value)) > 0 && Number.isFinite(Number(value)) ? Math.floor(Number(value)) : usual
