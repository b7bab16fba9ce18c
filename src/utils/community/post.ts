import { recordsOf } from '@/utils/record'
import type { IpLocation } from '@/utils/user/ip-location'

import { toPositiveId } from '../ids'
import { withQuery } from '../paths'
import type { CommunityMembership } from './groups'
import { normalizeImagesList } from './images'
import type { CommunityTopic } from './topic'

export const REACTION = { UP: 'up', DOWN: 'down', NONE: 'none' } as const
export type Reaction = (typeof REACTION)[keyof typeof REACTION]

/** A post as the backend sends it; pages change it in place. */
export interface CommunityPost {
  id: number
  title?: string
  content: string
  images?: string[]
  topics?: CommunityTopic[]
  community?: PostCommunity | null
  community_id?: number
  author?: PostAuthor | null
  /** The writer, where there is no author block. */
  user_id?: number
  author_id?: number
  pet?: PostPetSummary | null
  pet_id?: number | null
  visibility?: 'public' | 'private'
  /** Decides over `visibility` where it is a number; 0 is private. */
  is_public?: number
  poll?: CommunityPoll | null
  viewer_reaction?: string
  is_liked?: boolean
  is_disliked?: boolean
  like_count?: number
  upvote_count?: number
  downvote_count?: number
  score?: number
  comment_count?: number
  /** Anything but "pending" and "rejected" is approved. */
  audit_status?: string
  audit_reason?: string
  /** 0 marks a removed post, as `deleted_at` does. */
  status?: number
  deleted_at?: string | null
  create_time?: string
  system_notices?: SystemNotice[]
}

export interface PostAuthor {
  id: number
  nickname?: string
  avatar?: string
  /** Decides alone where it is a boolean. */
  is_vip?: boolean
  vip_status?: string
  vipStatus?: string
  vip_expire_time?: string
  vipExpireTime?: string
  is_followed?: boolean
  is_blocked?: boolean
  ip_location?: IpLocation | string | null
  level_info?: unknown
  community_reputation?: number
}

export interface PostPetSummary {
  id: number
  name?: string
  avatar?: string
  breed?: string
  type?: string
}

export interface PostCommunity {
  id: number
  name: string
  avatar_url?: string
  type?: string
  normalized_name?: string
  viewer_membership?: CommunityMembership | null
}

export interface SystemNotice {
  type: string
  title?: string
  content: string
}

export interface CommunityPoll {
  question: string
  /** As a rule once the viewer has voted. */
  show_results: boolean
  options: PollOption[]
  total_vote_count?: number
  total_votes?: number
  vote_count?: number
  participant_count?: number
  participants?: number
}

export interface PollOption {
  id: number | string
  text?: string
  option_text?: string
  /** Of all votes, 0 to 100. */
  percentage?: number
  is_selected?: boolean
}

/** What the backend answers to a reaction. */
export interface ReactionResult {
  viewer_reaction?: string
  is_liked?: boolean
  isLiked?: boolean
  is_disliked?: boolean
  isDisliked?: boolean
  like_count?: number | null
  upvote_count?: number | null
}

export const POST_ACTION_SHARE = 'share'
export const POST_ACTION_EDIT = 'edit'
export const POST_ACTION_DELETE = 'delete'
export const POST_ACTION_REPORT = 'report'
export const POST_ACTION_BLOCK = 'block'

export interface PostAction {
  key: 'share' | 'edit' | 'delete' | 'report' | 'block'
  label: string
  /** Drawn as dangerous where the menu does so. */
  warn: boolean
}

const count = (value: unknown) => Number(value) || 0

/** A post as the backend sends it, with what its card relies on: lists that are lists and counts that are numbers. */
export const readPost = (post: CommunityPost): CommunityPost => ({
  ...post,
  content: String(post.content ?? ''),
  images: normalizeImagesList(post.images),
  topics: recordsOf<CommunityTopic>(post.topics).filter(({ name }) => name),
  like_count: count(post.like_count ?? post.upvote_count),
  comment_count: count(post.comment_count),
})

const lower = (value: unknown) => String(value ?? '').toLowerCase()

export const getPostAuthorId = ({ author, user_id, author_id }: Pick<CommunityPost, 'author' | 'user_id' | 'author_id'>) =>
  toPositiveId(author?.id ?? user_id ?? author_id)

export function getViewerReaction(post: Pick<CommunityPost, 'viewer_reaction' | 'is_liked' | 'is_disliked'>): Reaction {
  const reaction = lower(post.viewer_reaction)
  if (reaction === 'up' || reaction === 'down') return reaction
  if (post.is_liked) return 'up'
  return post.is_disliked ? 'down' : 'none'
}

/** What a tap on like or dislike sends; a second tap on the same takes the reaction back. */
export function getNextReaction(post: CommunityPost, tapped: string): Reaction {
  const target = lower(tapped) === 'down' ? 'down' : 'up'
  return getViewerReaction(post) === target ? 'none' : target
}

/** Writes the backend's answer into the post; where it names no reaction, the one that was sent holds. */
export function applyReactionState<Post extends CommunityPost | null | undefined>(
  post: Post,
  result?: ReactionResult | null,
  sent = 'none',
): Post {
  if (!post) return post
  const reaction = answeredReaction(result ?? {}) || lower(sent)
  post.viewer_reaction = reaction === 'up' || reaction === 'down' ? reaction : 'none'
  post.is_liked = reaction === 'up'
  post.is_disliked = reaction === 'down'
  post.like_count = Number(result?.like_count ?? result?.upvote_count ?? post.like_count) || 0
  delete post.downvote_count
  delete post.score
  return post
}

function answeredReaction(result: ReactionResult): string {
  const { is_liked, isLiked, is_disliked, isDisliked } = result
  if (result.viewer_reaction) return lower(result.viewer_reaction)
  if (is_liked === true || isLiked === true) return 'up'
  if (is_disliked === true || isDisliked === true) return 'down'
  return [is_liked, isLiked, is_disliked, isDisliked].includes(false) ? 'none' : ''
}

/** What the more-menu of a post offers to this viewer. */
export function buildPostActions(post: CommunityPost, { currentUserId }: { currentUserId?: unknown } = {}): PostAction[] {
  const viewer = toPositiveId(currentUserId)
  const author = getPostAuthorId(post)
  const share: PostAction = { key: POST_ACTION_SHARE, label: '分享', warn: false }
  if (viewer && viewer === author)
    return [share, { key: POST_ACTION_EDIT, label: '编辑分享', warn: false }, { key: POST_ACTION_DELETE, label: '删除分享', warn: true }]

  const report: PostAction = { key: POST_ACTION_REPORT, label: '举报', warn: true }
  if (!viewer || !author) return [share, report]
  return [share, report, { key: POST_ACTION_BLOCK, label: getBlockConfirmCopy(post.author?.is_blocked).label, warn: true }]
}

export const getBlockConfirmCopy = (blocked = false) =>
  blocked
    ? { label: '取消拉黑', content: '取消拉黑后，对方的分享将重新出现在你的社区内容中。' }
    : { label: '拉黑', content: '拉黑后将不再看到对方的分享和评论。' }

interface ListChange {
  posts: CommunityPost[]
  removedCount: number
}

type Posts = CommunityPost[] | null | undefined

const listOf = (posts: Posts) => (Array.isArray(posts) ? posts : [])

export function removePostFromList(list: Posts, postId: unknown): ListChange {
  const id = toPositiveId(postId)
  return id ? without(list, post => toPositiveId(post.id) === id) : { posts: listOf(list), removedCount: 0 }
}

/** A blocked author's posts leave the list; after the block ends, what is left of them says so. */
export function applyAuthorBlockToList(list: Posts, authorId: unknown, blocked = false): ListChange {
  const id = toPositiveId(authorId)
  if (!id) return { posts: listOf(list), removedCount: 0 }
  const isTheirs = (post: CommunityPost) => getPostAuthorId(post) === id
  if (blocked) return without(list, isTheirs)

  const unblocked = (post: CommunityPost) => ({ ...post, ...(post.author && { author: { ...post.author, is_blocked: false } }) })
  return { posts: listOf(list).map(post => (isTheirs(post) ? unblocked(post) : post)), removedCount: 0 }
}

function without(list: Posts, leaves: (post: CommunityPost) => boolean): ListChange {
  const held = listOf(list)
  const posts = held.filter(post => !leaves(post))
  return { posts, removedCount: held.length - posts.length }
}

/** Empty for a post without an id. */
export function buildPostEditUrl(postId: unknown, { from }: { from?: string } = {}): string {
  const id = toPositiveId(postId)
  return id ? withQuery('/pages/community/publish', { mode: 'edit', id, from: from === 'detail' ? 'detail' : 'list' }) : ''
}

export const pickShareImage = ({ images }: Pick<CommunityPost, 'images'>, fallback = '/static/icons/empty-community.svg') =>
  (Array.isArray(images) && images[0]) || fallback
