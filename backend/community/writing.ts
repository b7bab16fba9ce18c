import type { CommunityPost } from '../../src/utils/community/post'
import { area, bodyOf, caller, ok, refuse, signedIn, textOf, type Input } from '../http'
import { showInPost } from '../pet/album'
import { petsOf } from '../pet/pets'
import type { User } from '../user/users'
import { REVIEW_TIME } from './comments'
import { communities, isMember, type Community } from './communities'
import { postOf } from './post-calls'
import { addPost, pollOf, postFor } from './posts'
import { topicsOf } from './topics'

const LONGEST_TEXT = 600
const MOST_IMAGES = 9
const MOST_TOPICS = 3
const LONGEST_OPTION = 10

export const writing = area()

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** What a post and a diary entry have in common. */
export function readEntry(user: User, { content, images, pet_id }: Input) {
  const text = textOf(content, { name: '内容', max: LONGEST_TEXT })
  const addresses = listOf(images).filter(
    (image): image is string => typeof image === 'string' && /^https?:\/\//.test(image) && URL.canParse(image),
  )
  if (addresses.length > MOST_IMAGES) refuse(400, 'INVALID_INPUT', `最多${MOST_IMAGES}张图片`)
  const pet = petsOf(user).find(({ id }) => id === pet_id)
  return { text, images: addresses, pet: pet && { id: pet.id, name: pet.name, avatar: pet.avatar, breed: pet.breed, type: pet.type } }
}

function readCommunity(user: User, id: unknown, kind: 'text' | 'image' | 'poll'): Community {
  const community = communities.find(one => one.id === Number(id)) ?? refuse(400, 'COMMUNITY_REQUIRED', '请选择要发布到的社区')
  if (community.type === 'private' && !isMember(user, community)) refuse(403, 'PRIVATE_COMMUNITY', '只有成员可以发布到这个社区')
  if (community.takes && !community.takes.includes(kind)) refuse(400, 'POST_TYPE_NOT_ALLOWED', '该社区暂不支持这类内容')
  return community
}

function readPoll(poll: Input) {
  const options = [...new Set(listOf(poll.options).map(text => textOf(text, { name: '选项', min: 1, max: LONGEST_OPTION })))]
  if (options.length < 2 || options.length > 6) refuse(400, 'INVALID_INPUT', '投票需要2到6个选项')
  return { question: textOf(poll.question, { name: '投票问题', min: 1, max: 80 }), options }
}

const topicNames = (topics: unknown) =>
  listOf(topics)
    .map(topic => textOf((topic as Input).name, { name: '话题', max: 30 }))
    .filter(Boolean)
    .slice(0, MOST_TOPICS)

const waiting = () => ({ audit: 'pending' as const, approvedAt: Date.now() + REVIEW_TIME, auditReason: undefined })

writing.post('/community/posts', signedIn, async call => {
  const [author, body] = [caller(call), await bodyOf(call)]
  const entry = readEntry(author, body)
  const poll = body.poll ? readPoll(body.poll as Input) : undefined
  if (!entry.text && !entry.images.length && !poll) refuse(400, 'EMPTY_POST', '写点什么，或者放一张照片吧')
  const community = readCommunity(author, body.community_id, poll ? 'poll' : entry.images.length ? 'image' : 'text')
  const post = addPost({
    ...entry,
    ...waiting(),
    author,
    community,
    topics: topicsOf(entry.text, topicNames(body.topics)),
    visibility: 'public',
  })
  if (poll) post.poll = pollOf(post.id, poll, poll.options)
  showInPost(author, entry.pet?.id ?? null, entry.images, body.sync_to_album !== false)
  return ok<{ post: CommunityPost }>(call, { post: postFor(author, post) })
})

/** The poll stays as people have voted in it. */
writing.put('/community/posts/:id', signedIn, async call => {
  const [author, post, body] = [caller(call), postOf(call), await bodyOf(call)]
  if (post.author !== author) refuse(403, 'NOT_YOUR_POST', '只能修改自己的分享')
  const entry = readEntry(author, body)
  const visibility = body.visibility === 'private' ? 'private' : 'public'
  const kind = post.poll ? 'poll' : entry.images.length ? 'image' : 'text'
  Object.assign(post, entry, visibility === 'private' ? { audit: 'approved', auditReason: undefined } : waiting(), {
    visibility,
    // A pet that the writer no longer has stays with its post.
    pet: entry.pet ?? (post.pet?.id === body.pet_id ? post.pet : undefined),
    community: visibility === 'private' ? undefined : readCommunity(author, body.community_id, kind),
    topics: topicsOf(entry.text, topicNames(body.topics)),
  })
  return ok<{ post: CommunityPost }>(call, { post: postFor(author, post) })
})
