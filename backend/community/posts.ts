import type { CommunityPoll, CommunityPost, PostPetSummary } from '../../src/utils/community/post'
import { pictures } from '../pictures'
import { DAY, HOUR, MINUTE } from '../times'
import { hasBlocked } from '../user/circles'
import { findUser, type User } from '../user/users'
import { commentCountOf, type Commented } from './comments'
import { communities, isMember, membershipOf, type Community } from './communities'
import { diaries } from './diary-samples'
import { authorFor, communityPets, type CommunityPet } from './people'
import { endings, samples, smallTalk, talkTopics, type Sample } from './samples'
import { topicsOf, type Topic } from './topics'

interface Poll {
  question: string
  options: { id: number; text: string; votes: number }[]
  /** Who chose which option. */
  voters: Map<number, number>
  closed: boolean
}

export interface Post extends Commented {
  text: string
  images: string[]
  topics: Topic[]
  community?: Community
  pet?: PostPetSummary
  visibility: 'public' | 'private'
  audit: 'approved' | 'pending' | 'rejected'
  /** When the review of a new or changed post ends. */
  approvedAt?: number
  auditReason?: string
  poll?: Poll
  /** From people outside the sample users; theirs are in `reactions`. */
  likes: number
  reactions: Map<number, 'up' | 'down'>
}

const FEED_LENGTH = 600
const UNITS = { m: MINUTE, h: HOUR, d: DAY }

/** In the order of the sample scenes; after the last they come again in other colours. */
const SCENES =
  'meadow sofa beach snow nightWindow picnic clinic kitchen forest bath birthday leaves car closeUp asleep parcel lake rain'.split(' ')

function pictureOf(scene: string, about: CommunityPet): string {
  const [name = '', again = '1', who] = scene.split(' ')
  const { animal, owner } = communityPets.find(pet => pet.owner === about.owner && pet.name === who) ?? about
  return pictures.scene(animal, SCENES.indexOf(name) + 1 + SCENES.length * (((owner % 5) + Number(again)) % 6))
}

type Question = Pick<NonNullable<Sample['poll']>, 'question' | 'votes' | 'closed'>

export function pollOf(id: number, { question, votes = {}, closed = false }: Question, options: string[], counts: number[] = []): Poll {
  const answers = options.map((text, index) => ({ id: id * 10 + index + 1, text, votes: counts[index] ?? 0 }))
  return {
    question,
    options: answers,
    voters: new Map(Object.entries(votes).map(([voter, index]) => [Number(voter), answers[index]!.id])),
    closed,
  }
}

function postOf(sample: Sample, id: number, startedAt: number): Post {
  const { by, ago, text, community, poll, likes = 0, liked = [], disliked = [] } = sample
  const author = findUser(by)!
  const pet = communityPets.find(({ owner, name }) => owner === by && (!sample.pet || name === sample.pet))
  return {
    id,
    author,
    text,
    images: pet ? (sample.pictures ?? []).map(scene => pictureOf(scene, pet)) : [],
    topics: topicsOf(text, sample.topics),
    community: communities.find(one => one.id === community),
    pet,
    visibility: sample.visibility ?? 'public',
    audit: sample.audit ?? 'approved',
    auditReason: sample.reason,
    poll: poll && pollOf(id, poll, Object.keys(poll.options), Object.values(poll.options)),
    likes: likes - liked.length,
    reactions: new Map([...liked.map(user => [user, 'up'] as const), ...disliked.map(user => [user, 'down'] as const)]),
    comments: sample.comments ?? 0,
    talk: sample.talk ?? [],
    createdAt: startedAt - Number.parseInt(ago, 10) * UNITS[ago.at(-1) as keyof typeof UNITS],
  }
}

const pick = <Item>(items: readonly Item[], n: number) => items[n % items.length]!

/** 小满 has written nothing yet, and shows how that looks. */
const talkative = communityPets.filter(({ owner }) => owner !== 3)

/** What follows the written samples, older than all of them, so that a long feed can be tried. */
function chatter(n: number): Sample {
  const pet = pick(talkative, n * 11)
  const { scene, lines } = pick(smallTalk, n * 5 + Math.floor(n / 18))
  const topic = pick(talkTopics, n)
  const others = Array.from({ length: pick([0, 0, 2, 1, 0, 3, 0, 5], n) }, (_, index) => pick(SCENES, n + index * 5 + 1))
  return {
    by: pet.owner,
    pet: pet.name,
    ago: `${161 * 24 + n * 7}h`,
    text: pick(lines, n).replace('{pet}', pet.name) + pick(endings, n * 3),
    pictures: n % 9 === 4 ? [] : [scene, ...others],
    topics: topic ? [topic] : [],
    likes: (n * 97) % 640,
    comments: (n * 31) % 70,
  }
}

function startingPosts(): Post[] {
  const written = [...samples, ...diaries]
  const all = [...written, ...Array.from({ length: FEED_LENGTH - written.length }, (_, n) => chatter(n))]
  const startedAt = Date.now()
  return all.map((sample, index) => postOf(sample, all.length - index, startedAt))
}

export const posts = startingPosts()
let lastId = posts.length

const auditOf = ({ audit, approvedAt = Infinity }: Post) => (audit === 'pending' && approvedAt <= Date.now() ? 'approved' : audit)
export const isPublic = (post: Post) => post.visibility === 'public' && auditOf(post) === 'approved'

/** What is written in a private community stays among its members. */
export const isOpenTo = (viewer: User | undefined, post: Post) =>
  isPublic(post) && (post.community?.type !== 'private' || isMember(viewer, post.community))

/** Nothing for a post that the viewer may not read. */
export const findPost = (viewer: User | undefined, id: number) =>
  posts.find(post => post.id === id && (isOpenTo(viewer, post) || post.author === viewer))

export const newestFirst = (list: Post[]) => list.toSorted((a, b) => b.createdAt - a.createdAt)

/** Under review a post is there for its writer alone. */
const isListed = (viewer: User | undefined, post: Post) =>
  isOpenTo(viewer, post) || (post.author === viewer && post.visibility === 'public' && auditOf(post) === 'pending')

/** What the viewer may read, newest first, with their own posts under review; nothing by people whom they have blocked. */
export const publicFeed = (viewer?: User): Post[] =>
  newestFirst(posts.filter(post => isListed(viewer, post) && !hasBlocked(viewer, post.author)))

function pollFor(viewer: User | undefined, { question, options, voters, closed }: Poll): CommunityPoll {
  const choice = viewer && voters.get(viewer.id)
  const count = (id: number) => [...voters.values()].filter(voted => voted === id).length
  const votes = options.map(option => option.votes + count(option.id))
  const total = votes.reduce((sum, one) => sum + one, 0)
  const shown = closed || choice !== undefined
  return {
    question,
    show_results: shown,
    total_vote_count: total,
    options: options.map(({ id, text }, index) => ({
      id,
      text,
      percentage: shown && total ? Math.round((votes[index]! / total) * 100) : 0,
      is_selected: id === choice,
    })),
  }
}

export const likesOf = ({ likes, reactions }: Post) => likes + [...reactions.values()].filter(reaction => reaction === 'up').length

/** A post as this viewer gets it. */
export function postFor(viewer: User | undefined, post: Post): CommunityPost {
  const { author, community, pet, poll } = post
  const isOwn = author === viewer
  return {
    id: post.id,
    content: post.text,
    images: post.images,
    topics: post.topics,
    community: community && {
      id: community.id,
      name: community.name,
      avatar_url: community.avatar_url,
      type: community.type,
      normalized_name: community.normalized_name,
      viewer_membership: membershipOf(viewer, community),
    },
    community_id: community?.id,
    author: authorFor(viewer, author),
    user_id: author.id,
    pet: pet && { id: pet.id, name: pet.name, avatar: pet.avatar, breed: pet.breed, type: pet.type },
    pet_id: pet?.id,
    visibility: post.visibility,
    poll: poll && pollFor(viewer, poll),
    viewer_reaction: (viewer && post.reactions.get(viewer.id)) ?? 'none',
    like_count: likesOf(post),
    comment_count: commentCountOf(viewer, post),
    audit_status: auditOf(post),
    audit_reason: isOwn ? post.auditReason : undefined,
    create_time: new Date(post.createdAt).toISOString(),
  }
}

export function addPost(post: Omit<Post, 'id' | 'likes' | 'reactions' | 'comments' | 'talk' | 'createdAt'>): Post {
  lastId += 1
  const added: Post = { ...post, id: lastId, likes: 0, reactions: new Map(), comments: 0, talk: [], createdAt: Date.now() }
  posts.push(added)
  return added
}

export function removePost(post: Post) {
  posts.splice(posts.indexOf(post), 1)
}
