import type { CommentItem } from '../../src/utils/community/comments'
import type { MentionUser } from '../../src/utils/community/mentions'
import { hasBlocked, isFollowing } from '../user/circles'
import { placeOf, users, type User } from '../user/users'
import { authorFor } from './people'
import { answers, remarks, type Remark } from './samples'

/** What a post is for its comments. */
export interface Commented {
  id: number
  author: User
  createdAt: number
  /** How many there are from the start, and the first of them. */
  comments: number
  talk: readonly Remark[]
}

export interface Comment {
  id: number
  author: User
  text: string
  /** Of a reply: the comment it stands under, and whom it answers. */
  parent?: Comment
  answered?: string
  mentioned: User[]
  likes: number
  likedBy: Set<number>
  createdAt: number
  /** Until then only the writer sees it. */
  approvedAt: number
}

export const REVIEW_TIME = 8000
const EMBEDDED_REPLIES = 3
const MOST_MENTIONS = 200

const made = new Map<number, Comment[]>()
let lastId = 0

const isApproved = ({ approvedAt }: Comment) => approvedAt <= Date.now()
const pick = <Item>(items: readonly Item[], n: number) => items[n % items.length]!
const writers = users.filter(({ nickname, disabled, id }) => nickname && !disabled && id !== 11)

/** A comment under every second one, and answers to it in between. */
function smallTalkUnder(post: Commented, count: number): Remark[] {
  const list: [number, string, ...[number, string][]][] = []
  for (let n = 0; n < count; n += 1) {
    const by = pick(writers, post.id * 5 + n * 7).id
    const latest = list.at(-1)
    if (latest && n % 5 > 2) latest.push([n % 2 ? post.author.id : by, pick(answers, post.id + n * 3)])
    else list.push([by, pick(remarks, post.id * 3 + list.length)])
  }
  return list
}

function startingComments(post: Commented): Comment[] {
  const written = post.talk.reduce((sum, [, , ...replies]) => sum + 1 + replies.length, 0)
  const talk = [...post.talk, ...smallTalkUnder(post, post.comments - written)]
  const age = Date.now() - post.createdAt
  const starting = (by: number, text: string, createdAt: number, parent?: Comment, answered?: string): Comment => {
    lastId += 1
    const author = users.find(({ id }) => id === by)!
    const likes = (lastId * 31) % (parent ? 7 : 40)
    return { id: lastId, author, text, parent, answered, mentioned: [], likes, likedBy: new Set(), createdAt, approvedAt: 0 }
  }
  return talk.flatMap(([by, text, ...replies], index) => {
    const createdAt = post.createdAt + age * (1 - (index + 0.6) / (talk.length + 0.6))
    const step = (Date.now() - createdAt) / (replies.length + 8)
    const comment = starting(by, text, createdAt)
    const under = replies.map(([author, words], at) => {
      const before = at ? users.find(({ id }) => id === replies[at - 1]![0])! : comment.author
      return starting(author, words, createdAt + step * (at + 1), comment, before.nickname)
    })
    return [comment, ...under]
  })
}

/** All comments and replies of a post; they are made when somebody first reads them. */
export function commentsOf(post: Commented): Comment[] {
  const known = made.get(post.id) ?? startingComments(post)
  made.set(post.id, known)
  return known
}

export function findComment(id: number): { comment: Comment; list: Comment[]; postId: number } | undefined {
  for (const [postId, list] of made) {
    const comment = list.find(one => one.id === id)
    if (comment) return { comment, list, postId }
  }
  return undefined
}

const visibleTo = (viewer: User | undefined) => (comment: Comment) =>
  (isApproved(comment) || comment.author === viewer) && !hasBlocked(viewer, comment.author)

/** How many the viewer finds there, but for their own under review. */
export const commentCountOf = (viewer: User | undefined, post: Commented) =>
  commentsOf(post).filter(comment => isApproved(comment) && ![comment, comment.parent].some(one => hasBlocked(viewer, one?.author))).length

export const topLevel = (viewer: User | undefined, post: Commented) =>
  commentsOf(post)
    .filter(comment => !comment.parent && visibleTo(viewer)(comment))
    .sort((one, other) => other.createdAt - one.createdAt || other.id - one.id)

export const repliesTo = (viewer: User | undefined, comment: Comment, list: Comment[]) =>
  list
    .filter(one => one.parent === comment && visibleTo(viewer)(one))
    .sort((one, other) => one.createdAt - other.createdAt || one.id - other.id)

export function commentFor(viewer: User | undefined, comment: Comment, list: Comment[]): CommentItem {
  const replies = comment.parent ? [] : repliesTo(viewer, comment, list)
  const liked = viewer !== undefined && comment.likedBy.has(viewer.id)
  return {
    id: comment.id,
    parent_id: comment.parent?.id,
    user_id: comment.author.id,
    author: authorFor(viewer, comment.author),
    content: comment.text,
    create_time: new Date(comment.createdAt).toISOString(),
    ip_location: placeOf(comment.author),
    is_liked: liked,
    viewer_reaction: liked ? 'up' : 'none',
    like_count: comment.likes + comment.likedBy.size,
    reply_count: replies.length,
    replies: replies.slice(0, EMBEDDED_REPLIES).map(reply => commentFor(viewer, reply, list)),
    reply_to_user: comment.answered,
    mention_users: comment.mentioned.map(user => mentionFor(viewer, user)),
    audit_status: isApproved(comment) ? 'approved' : 'pending',
  }
}

export interface NewComment {
  author: User
  text: string
  parent?: Comment
  answered?: string
  mentioned: User[]
}

export function addComment(post: Commented, written: NewComment): Comment {
  lastId += 1
  const now = Date.now()
  const comment: Comment = { ...written, id: lastId, likes: 0, likedBy: new Set(), createdAt: now, approvedAt: now + REVIEW_TIME }
  commentsOf(post).push(comment)
  return comment
}

/** A comment takes its replies along. */
export function removeComment(comment: Comment, list: Comment[]) {
  const gone = list.filter(one => one === comment || one.parent === comment)
  for (const one of gone) list.splice(list.indexOf(one), 1)
  return { deleted_count: gone.length, counted_count: gone.filter(isApproved).length }
}

const mentionFor = (viewer: User | undefined, { id, nickname, avatar, ...user }: User): MentionUser => ({
  id,
  nickname,
  avatar,
  is_followed: isFollowing(viewer, { id, nickname, avatar, ...user }),
})

/** Who wrote here, and whom the viewer follows. */
export function mentionableUnder(viewer: User | undefined, post: Commented): MentionUser[] {
  const here = [post.author, ...commentsOf(post).map(({ author }) => author), ...users.filter(user => isFollowing(viewer, user))]
  return [...new Set(here)]
    .filter(user => user !== viewer && user.nickname && !hasBlocked(viewer, user))
    .slice(0, MOST_MENTIONS)
    .map(user => mentionFor(viewer, user))
}
