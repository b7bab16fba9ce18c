import { describe, expect, it } from 'vitest'

import { toPositiveId } from '../ids'
import {
  applyAuthorBlockToList,
  applyReactionState,
  buildPostActions,
  buildPostEditUrl,
  getNextReaction,
  getViewerReaction,
  removePostFromList,
  type CommunityPost,
  type ReactionResult,
} from './post'

const post = (fields: Partial<CommunityPost> = {}): CommunityPost => ({ id: 1, content: '', ...fields })

it.each([
  ['15', 15],
  [7.9, 7],
  ['12abc', 12],
  ['../12', null],
  [0, null],
  [-3, null],
  ['', null],
  [undefined, null],
  [{}, null],
])('reads the id in %j as %j', (value, id) => {
  expect(toPositiveId(value)).toBe(id)
})

it.each<[Partial<CommunityPost>, string, string, string]>([
  [{ viewer_reaction: 'UP' }, 'up', 'none', 'down'],
  [{ is_liked: true }, 'up', 'none', 'down'],
  [{ viewer_reaction: 'none', is_liked: true }, 'up', 'none', 'down'],
  [{ is_disliked: true }, 'down', 'up', 'none'],
  [{}, 'none', 'up', 'down'],
])('a post with %j counts as %s; like sends %s, dislike %s', (fields, reaction, like, dislike) => {
  expect([getViewerReaction(post(fields)), getNextReaction(post(fields), 'up'), getNextReaction(post(fields), 'DOWN')]).toEqual([
    reaction,
    like,
    dislike,
  ])
})

it.each<[ReactionResult | null, string, number]>([
  [{ viewer_reaction: 'DOWN', like_count: 0, upvote_count: 5 }, 'down', 0],
  [{ isLiked: true, upvote_count: 9 }, 'up', 9],
  [{ is_liked: false }, 'none', 3],
  [{ is_disliked: true, like_count: null }, 'down', 3],
  [{}, 'up', 3],
  [null, 'up', 3],
  [{ viewer_reaction: 'sideways' }, 'none', 3],
])('takes the answer %j to a like as %s with %i likes', (result, reaction, likes) => {
  const held = post({ like_count: 3, downvote_count: 8, score: 1 })
  expect(applyReactionState(held, result, 'up')).toBe(held)
  expect(held).toEqual({
    ...post({ like_count: likes }),
    viewer_reaction: reaction,
    is_liked: reaction === 'up',
    is_disliked: reaction === 'down',
  })
})

it.each<[string, Partial<CommunityPost>, unknown, string[]]>([
  ['a guest', { user_id: 2 }, null, ['分享', '举报']],
  ['the owner without an author block', { user_id: 2 }, '2', ['分享', '编辑分享', '删除分享']],
  ['another user', { author: { id: 2 } }, 3, ['分享', '举报', '拉黑']],
  ['who blocked the author', { author: { id: 2, is_blocked: true } }, 3, ['分享', '举报', '取消拉黑']],
  ['another user, author unknown', {}, 3, ['分享', '举报']],
])('offers to %s what they may do', (_, fields, currentUserId, labels) => {
  expect(buildPostActions(post(fields), { currentUserId }).map(action => action.label)).toEqual(labels)
})

describe('a list of posts', () => {
  const [first, second, third] = [post({ id: 15, user_id: 2 }), post({ id: 16, author: { id: 2, is_blocked: true } }), post({ id: 17 })]
  const list = [first, second, third]

  it('loses a post by its id, however it is written', () => {
    expect(removePostFromList(list, '15')).toEqual({ posts: [second, third], removedCount: 1 })
    for (const none of [0, 'abc']) expect(removePostFromList(list, none).posts).toBe(list)
    expect(removePostFromList(null, 15)).toEqual({ posts: [], removedCount: 0 })
  })

  it('loses the posts of a blocked author, and marks those of an unblocked one', () => {
    expect(applyAuthorBlockToList(list, 2, true)).toEqual({ posts: [third], removedCount: 2 })
    const { posts } = applyAuthorBlockToList(list, 2, false)
    expect(posts[1]?.author?.is_blocked).toBe(false)
    expect(posts[2]).toBe(third)
    expect(second.author?.is_blocked).toBe(true)
  })
})

it('leads to the edit page only with an id', () => {
  expect(buildPostEditUrl(12, { from: 'detail' })).toBe('/pages/community/publish?mode=edit&id=12&from=detail')
  expect(buildPostEditUrl('12&from=x', { from: 'x' })).toBe('/pages/community/publish?mode=edit&id=12&from=list')
  expect(buildPostEditUrl(0)).toBe('')
})
