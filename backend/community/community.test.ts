import { beforeAll, expect, it } from 'vitest'

import type { CommunityPost } from '../../src/utils/community/post'
import { backend } from '../index'

interface Answer {
  code: string
  data: { posts: CommunityPost[]; pagination: { pages: number; total: number }; code: string; appPath: string } & CommunityPost
}

const tokens: Record<string, string> = {}

async function call(who: string, method: string, path: string, body?: object): Promise<Answer> {
  const headers = tokens[who] ? { Authorization: `Bearer ${tokens[who]}` } : undefined
  const answer = await backend.fetch(new Request(`http://localhost/api${path}`, { method, headers, body: body && JSON.stringify(body) }))
  return (await answer.json()) as Answer
}

const feed = async (who: string, query = 'limit=50') => (await call(who, 'GET', `/community/posts?${query}`)).data.posts

beforeAll(async () => {
  for (const [who, identifier] of [
    ['amy', '13800000001'],
    ['chen', '13800000002'],
  ] as const) {
    const { data } = await call('', 'POST', '/user/login/password', { identifier, password: 'pawlyra123' })
    tokens[who] = (data as unknown as { token: string }).token
  }
})

it('shows what is public and approved, newest first', async () => {
  const posts = await feed('amy')
  expect(posts.every(post => post.visibility === 'public' && post.audit_status === 'approved')).toBe(true)
  expect(posts.map(post => post.create_time)).toEqual(
    posts
      .map(post => post.create_time)
      .toSorted()
      .toReversed(),
  )
})

it('lets a guest read a few pages, and nothing of them act', async () => {
  expect((await call('', 'GET', '/community/posts?page=3&limit=10')).data.posts).toHaveLength(10)
  expect((await call('', 'GET', '/community/posts?page=4&limit=10')).code).toBe('COMMUNITY_LOGIN_REQUIRED_FOR_MORE')
  const [post] = await feed('')
  expect((await call('', 'POST', `/community/posts/${post!.id}/like`, { reaction: 'up' })).code).toBe('LOGIN_REQUIRED')
})

it('sets a reaction, and counts it once', async () => {
  const post = (await feed('amy')).find(one => one.viewer_reaction === 'none')!
  const react = async (reaction: string) => (await call('amy', 'POST', `/community/posts/${post.id}/like`, { reaction })).data.like_count
  expect([await react('up'), await react('up'), await react('down')]).toEqual([post.like_count! + 1, post.like_count! + 1, post.like_count])
  expect((await call('amy', 'POST', `/community/posts/${post.id}/like`, { reaction: 'sideways' })).code).toBe('INVALID_INPUT')
})

it('takes one vote from each, and shows the result then', async () => {
  const { id, poll } = (await feed('amy')).find(post => post.poll?.show_results === false)!
  const vote = (option_id?: unknown) => call('amy', 'POST', `/community/posts/${id}/poll/vote`, { option_id })
  expect((await vote(1)).code).toBe('INVALID_INPUT')
  const { data } = await vote(poll!.options[1]!.id)
  expect(data.poll).toMatchObject({ show_results: true, total_vote_count: poll!.total_vote_count! + 1 })
  expect(data.poll!.options.map(option => option.is_selected)).toEqual(poll!.options.map((_, index) => index === 1))
  expect((await vote(poll!.options[0]!.id)).code).toBe('ALREADY_VOTED')
})

it('deletes only for the owner', async () => {
  const post = (await feed('amy')).find(one => one.author?.nickname === '艾米')!
  expect((await call('chen', 'DELETE', `/community/posts/${post.id}`)).code).toBe('NOT_YOUR_POST')
  expect((await call('amy', 'DELETE', `/community/posts/${post.id}`)).code).toBe('OK')
  expect((await feed('amy')).some(one => one.id === post.id)).toBe(false)
})

it('hides a blocked author from the one who blocked, and ends the follow', async () => {
  const followed = (who: string) => feed(who).then(posts => posts.find(post => post.author?.nickname === '橘子汽水')?.author?.is_followed)
  expect(await followed('amy')).toBe(true)
  await call('amy', 'POST', '/user/blocks/101')
  expect([await followed('amy'), await followed('chen')]).toEqual([undefined, false])
  await call('amy', 'DELETE', '/user/blocks/101')
  expect(await followed('amy')).toBe(false)
})

it('makes one link for a post that others may read', async () => {
  const [post] = await feed('')
  const ensure = (targetId: unknown) => call('', 'POST', '/share-links/ensure', { targetType: 'community_post', targetId })
  const { code } = (await ensure(post!.id)).data
  expect((await ensure(post!.id)).data.code).toBe(code)
  expect((await call('', 'GET', `/share-links/${code}`)).data.appPath).toBe(`/pages/community/detail?id=${post!.id}`)
  expect((await ensure('1/../2')).code).toBe('NOT_FOUND')
  expect((await call('', 'GET', '/share-links/nothing')).code).toBe('NOT_FOUND')
})
