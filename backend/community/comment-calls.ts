import type { CommentItem, CommentsAnswer, RepliesAnswer } from '../../src/utils/community/comments'
import type { MentionUser } from '../../src/utils/community/mentions'
import { tellOfInteraction } from '../chat/notices'
import { area, bodyOf, caller, idOf, notFound, ok, oneOf, pageOf, refuse, signedIn, textOf, type Call } from '../http'
import { later } from '../later'
import { refuseBlocked } from '../user/circles'
import { findUser, type User } from '../user/users'
import {
  addComment,
  commentFor,
  commentsOf,
  findComment,
  mentionableUnder,
  removeComment,
  repliesTo,
  REVIEW_TIME,
  topLevel,
  type Comment,
} from './comments'
import { postOf } from './post-calls'
import { findPost, type Post } from './posts'

const LONGEST_COMMENT = 1000

export const commentCalls = area()

/** The comment that the path names, if the caller may read its post. */
export function commentOf(call: Call) {
  const found = findComment(idOf(call.req.param('id')))
  return found && findPost(call.get('user'), found.postId) ? found : notFound('这条评论不存在或已被删除')
}

commentCalls.get('/community/posts/:id/comments', call => {
  const [viewer, post] = [call.get('user'), postOf(call)]
  const { items, pagination } = pageOf(call, topLevel(viewer, post), 50)
  return ok<CommentsAnswer>(call, { comments: items.map(comment => commentFor(viewer, comment, commentsOf(post))), pagination })
})

commentCalls.post('/community/posts/:id/comments', signedIn, async call => {
  const [author, post, body] = [caller(call), postOf(call), await bodyOf(call)]
  refuseBlocked(author, post.author, '评论')
  const list = commentsOf(post)
  const parent = body.parent_id ? (list.find(({ id }) => id === body.parent_id) ?? notFound('要回复的评论已被删除')) : undefined
  const mentioned = Array.isArray(body.mention_user_ids) ? body.mention_user_ids.map(findUser) : []
  const comment = addComment(post, {
    author,
    text: textOf(body.content, { name: '评论', min: 1, max: LONGEST_COMMENT }),
    parent: parent?.parent ?? parent,
    answered: parent && textOf(body.reply_to_user, { name: '昵称' }),
    mentioned: mentioned.filter(user => user !== undefined),
  })
  tellOnceApproved(post, comment)
  return ok<{ comment: CommentItem }>(call, { comment: commentFor(author, comment, list) })
})

/** Whoever is answered or named hears of it with everybody else. */
function tellOnceApproved(post: Post, comment: Comment) {
  const { author: actor, text: words, parent, mentioned } = comment
  const events = new Map<User, 'mention' | 'comment'>(mentioned.map(user => [user, 'mention']))
  events.set(parent?.author ?? post.author, 'comment')
  later(() => {
    if (!commentsOf(post).includes(comment)) return
    for (const [user, event] of events) tellOfInteraction(user, { event, actor, post, words })
  }, REVIEW_TIME)
}

commentCalls.get('/community/posts/:id/mention-users', call =>
  ok<{ users: MentionUser[] }>(call, { users: mentionableUnder(call.get('user'), postOf(call)) }),
)

commentCalls.get('/community/comments/:id/replies', call => {
  const viewer = call.get('user')
  const { comment, list } = commentOf(call)
  const { items, pagination } = pageOf(call, repliesTo(viewer, comment, list), 50)
  return ok<RepliesAnswer>(call, { replies: items.map(reply => commentFor(viewer, reply, list)), pagination })
})

commentCalls.post('/community/comments/:id/like', signedIn, async call => {
  const [user, { comment }] = [caller(call), commentOf(call)]
  const isLiked = oneOf((await bodyOf(call)).reaction, ['up', 'none'], '操作') === 'up'
  if (isLiked) comment.likedBy.add(user.id)
  else comment.likedBy.delete(user.id)
  return ok<{ isLiked: boolean }>(call, { isLiked })
})

commentCalls.delete('/community/comments/:id', signedIn, call => {
  const { comment, list } = commentOf(call)
  if (comment.author !== caller(call)) refuse(403, 'NOT_YOUR_COMMENT', '只能删除自己的评论')
  return ok<{ deleted_count: number; counted_count: number }>(call, removeComment(comment, list))
})
