import type { CommunityGroup, CommunityMembership } from '../../src/utils/community/groups'
import type { CommunityTopic } from '../../src/utils/community/topic'
import { area, caller, idOf, notFound, ok, pageOf, refuse, signedIn, type Call, type Paged } from '../http'
import { DAY } from '../times'
import type { User } from '../user/users'
import { communities, communityFor, isMember, join, leave, membershipOf, type Community } from './communities'
import { isOpenTo, isPublic, posts } from './posts'
import { topics, type Topic } from './topics'

const RECENT = 7 * DAY

export const communityCalls = area()

const communityOf = (call: Call): Community => {
  const id = idOf(call.req.param('id'))
  return communities.find(community => community.id === id) ?? notFound('社区不存在或暂不开放')
}

const recordFor = (viewer: User | undefined, community: Community) =>
  communityFor(viewer, community, posts.filter(post => post.community === community && isPublic(post)).length)

communityCalls.get('/community/communities', call => {
  const viewer = call.get('user')
  const shown = communities.filter(community => community.type === 'public' || isMember(viewer, community))
  const { items, pagination } = pageOf(
    call,
    shown.toSorted((one, other) => other.member_count - one.member_count),
    50,
  )
  return ok<Paged<{ communities: CommunityGroup[] }>>(call, {
    communities: items.map(community => recordFor(viewer, community)),
    pagination,
  })
})

communityCalls.get('/community/communities/:id', call =>
  ok<{ community: CommunityGroup }>(call, { community: recordFor(call.get('user'), communityOf(call)) }),
)

communityCalls.post('/community/communities/:id/members', signedIn, call => {
  const [user, community] = [caller(call), communityOf(call)]
  if (community.type === 'private' && !isMember(user, community)) refuse(403, 'PRIVATE_COMMUNITY', '这个社区只能由成员邀请加入')
  join(user, community)
  return ok<{ community: CommunityGroup; membership: CommunityMembership | null }>(call, {
    community: recordFor(user, community),
    membership: membershipOf(user, community),
  })
})

communityCalls.delete('/community/communities/:id/members', signedIn, call => {
  leave(caller(call), communityOf(call))
  return ok(call)
})

function topicRecord(topic: Topic, index: number): CommunityTopic {
  const used = posts.filter(post => isOpenTo(undefined, post) && post.topics.includes(topic)).map(({ createdAt }) => createdAt)
  return {
    ...topic,
    post_count: used.length,
    recent_post_count: used.filter(time => time > Date.now() - RECENT).length,
    last_used_at: used.length ? new Date(Math.max(...used)).toISOString() : null,
    sort_order: index,
  }
}

const popular = () =>
  topics
    .map(topicRecord)
    .filter(({ post_count }) => post_count)
    .sort((one, other) => other.recent_post_count! - one.recent_post_count! || other.post_count! - one.post_count!)

communityCalls.get('/community/topics/hot', call => ok<{ topics: CommunityTopic[] }>(call, { topics: pageOf(call, popular(), 30).items }))

communityCalls.get('/community/topics/suggest', call => {
  const keyword = (call.req.query('keyword') ?? '').trim().toLowerCase()
  const found = popular().filter(({ name }) => name.toLowerCase().includes(keyword))
  return ok<{ topics: CommunityTopic[] }>(call, { topics: keyword ? pageOf(call, found, 30).items : [] })
})

communityCalls.get('/community/topics/:id', call => {
  const id = idOf(call.req.param('id'))
  const topic = topics.find(one => one.id === id) ?? notFound('话题不存在')
  return ok<{ topic: CommunityTopic }>(call, { topic: topicRecord(topic, 0) })
})
