import type { CommunityPoll, CommunityPost, ReactionResult } from '../../src/utils/community/post'
import type { PostsAnswer } from '../../src/utils/community/post-feed'
import { tellOfInteraction } from '../chat/notices'
import { area, bodyOf, caller, idOf, notFound, ok, oneOf, pageOf, refuse, signedIn, type Call } from '../http'
import { refuseBlocked } from '../user/circles'
import { did } from '../user/deeds'
import { findUser } from '../user/users'
import { findPost, likesOf, newestFirst, postFor, posts, publicFeed, removePost, type Post } from './posts'

/** As far as somebody reads who isn't signed in. */
const GUEST_PAGES = 3

export const postCalls = area()

/** The post that the path names, if the caller may read it. */
export const postOf = (call: Call): Post => findPost(call.get('user'), idOf(call.req.param('id'))) ?? notFound('这条分享不存在或已被删除')

const mentions = (keyword: string) => (post: Post) =>
  [post.text, post.author.nickname, ...post.topics.map(topic => topic.name)].some(text => text.toLowerCase().includes(keyword))

/** One page of posts; guests read a few. */
function answerPosts(call: Call, found: Post[]) {
  const viewer = call.get('user')
  const { items, pagination } = pageOf(call, found, 50)
  if (!viewer && pagination.page > GUEST_PAGES) refuse(403, 'COMMUNITY_LOGIN_REQUIRED_FOR_MORE', '登录后查看更多社区内容')
  return ok<PostsAnswer>(call, { posts: items.map(post => postFor(viewer, post)), pagination })
}

postCalls.get('/community/posts', call => {
  const keyword = call.req.query('keyword')?.trim().toLowerCase()
  const topic = Number(call.req.query('topic_id'))
  const found = publicFeed(call.get('user'))
    .filter(post => !keyword || mentions(keyword)(post))
    .filter(post => !topic || post.topics.some(({ id }) => id === topic))
  return answerPosts(call, found)
})

postCalls.get('/community/communities/:id/posts', call => {
  const id = idOf(call.req.param('id'))
  return answerPosts(
    call,
    publicFeed(call.get('user')).filter(post => post.community?.id === id),
  )
})

/** Everything that somebody wrote; others see what is public of it. */
postCalls.get('/community/users/:id/posts', call => {
  const viewer = call.get('user')
  const author = findUser(idOf(call.req.param('id'))) ?? notFound('用户不存在')
  refuseBlocked(viewer, author, '查看 TA 的主页')
  const pet = Number(call.req.query('pet_id'))
  const all = viewer === author ? newestFirst(posts) : publicFeed(viewer)
  return answerPosts(
    call,
    all.filter(post => post.author === author && (!pet || post.pet?.id === pet)),
  )
})

postCalls.get('/community/liked-posts', signedIn, call => {
  const user = caller(call)
  return answerPosts(
    call,
    publicFeed(user).filter(post => post.reactions.get(user.id) === 'up'),
  )
})

postCalls.get('/community/posts/:id', call => ok<{ post: CommunityPost }>(call, { post: postFor(call.get('user'), postOf(call)) }))

postCalls.delete('/community/posts/:id', signedIn, call => {
  const post = postOf(call)
  if (post.author !== caller(call)) refuse(403, 'NOT_YOUR_POST', '只能删除自己的分享')
  removePost(post)
  return ok(call)
})

postCalls.post('/community/posts/:id/like', signedIn, async call => {
  const [post, user] = [postOf(call), caller(call)]
  const reaction = oneOf((await bodyOf(call)).reaction, ['up', 'down', 'none'], '操作')
  if (reaction === 'up') {
    tellOfInteraction(post.author, { event: 'like', actor: user, post })
    did(user, 'community_like_created', post.id)
  }
  if (reaction === 'none') post.reactions.delete(user.id)
  else post.reactions.set(user.id, reaction)
  return ok<ReactionResult>(call, { viewer_reaction: reaction, like_count: likesOf(post) })
})

postCalls.post('/community/posts/:id/poll/vote', signedIn, async call => {
  const [post, user] = [postOf(call), caller(call)]
  const poll = post.poll ?? notFound('这条分享没有投票')
  if (poll.closed) refuse(409, 'POLL_CLOSED', '投票已经结束')
  if (poll.voters.has(user.id)) refuse(409, 'ALREADY_VOTED', '你已经投过票了')
  const option = idOf((await bodyOf(call)).option_id)
  if (!poll.options.some(({ id }) => id === option)) refuse(400, 'INVALID_INPUT', '没有这个选项')
  poll.voters.set(user.id, option)
  return ok<{ poll?: CommunityPoll | null }>(call, { poll: postFor(user, post).poll })
})
