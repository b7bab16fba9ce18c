import { expect, it, vi } from 'vitest'

import type { CommunityPost } from '../../src/utils/community/post'
import { call as ask } from '../../test/backend'

type Data = { posts: CommunityPost[]; pagination: { pages: number; total: number }; code: string; appPath: string } & CommunityPost

const call = (who: string, method: string, path: string, body?: object) => ask<Data>(who, method, path, body)

const feed = async (who: string, query = 'limit=50') => (await call(who, 'GET', `/community/posts?${query}`)).data.posts

it('shows what is public and approved, newest first', async () => {
  const posts = await feed('')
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
  const post = (await feed('艾米')).find(one => one.viewer_reaction === 'none')!
  const react = async (reaction: string) => (await call('艾米', 'POST', `/community/posts/${post.id}/like`, { reaction })).data.like_count
  expect([await react('up'), await react('up'), await react('down')]).toEqual([post.like_count! + 1, post.like_count! + 1, post.like_count])
  expect((await call('艾米', 'POST', `/community/posts/${post.id}/like`, { reaction: 'sideways' })).code).toBe('INVALID_INPUT')
})

it('takes one vote from each, and shows the result then', async () => {
  const { id, poll } = (await feed('艾米')).find(post => post.poll?.show_results === false)!
  const vote = (option_id?: unknown) => call('艾米', 'POST', `/community/posts/${id}/poll/vote`, { option_id })
  expect((await vote(1)).code).toBe('INVALID_INPUT')
  const { data } = await vote(poll!.options[1]!.id)
  expect(data.poll).toMatchObject({ show_results: true, total_vote_count: poll!.total_vote_count! + 1 })
  expect(data.poll!.options.map(option => option.is_selected)).toEqual(poll!.options.map((_, index) => index === 1))
  expect((await vote(poll!.options[0]!.id)).code).toBe('ALREADY_VOTED')
})

it('deletes only for the owner', async () => {
  const post = (await feed('老陈')).find(one => one.author?.nickname === '艾米')!
  expect((await call('老陈', 'DELETE', `/community/posts/${post.id}`)).code).toBe('NOT_YOUR_POST')
  expect((await call('艾米', 'DELETE', `/community/posts/${post.id}`)).code).toBe('OK')
  expect((await feed('艾米')).some(one => one.id === post.id)).toBe(false)
})

it('takes the comments along when a post is hidden or deleted, and gives its number to no other', async () => {
  const post = (await feed('艾米')).find(one => one.author?.nickname === '艾米' && one.comment_count)!
  const { data } = await ask<{ comments: { id: number }[] }>('老陈', 'GET', `/community/posts/${post.id}/comments`)
  const comment = `/community/comments/${data.comments[0]!.id}`
  const codes = async (who: string) => [
    (await call(who, 'GET', `${comment}/replies`)).code,
    (await call(who, 'POST', `${comment}/like`, { reaction: 'up' })).code,
    (await call(who, 'POST', `${comment}/report`, { reason: '广告' })).code,
  ]
  await call('艾米', 'PUT', `/community/posts/${post.id}`, { content: '只给自己看', visibility: 'private' })
  expect([await codes('艾米'), await codes('老陈')]).toEqual([Array(3).fill('OK'), Array(3).fill('NOT_FOUND')])
  await call('艾米', 'DELETE', `/community/posts/${post.id}`)
  expect(await codes('艾米')).toEqual(Array(3).fill('NOT_FOUND'))

  const write = async () => (await ask<{ diary: { id: number } }>('艾米', 'POST', '/diaries', { content: '今天' })).data.diary.id
  const deleted = await write()
  await call('艾米', 'DELETE', `/diaries/${deleted}`)
  expect(await write()).toBeGreaterThan(deleted)
})

it('hides a blocked author from the one who blocked, and ends the follow', async () => {
  const followed = (who: string) => feed(who).then(posts => posts.find(post => post.author?.nickname === '橘子汽水')?.author?.is_followed)
  expect(await followed('艾米')).toBe(true)
  await call('艾米', 'POST', '/user/blocks/101')
  expect({ 艾米: await followed('艾米'), 老陈: await followed('老陈') }).toEqual({ 艾米: undefined, 老陈: false })
  await call('艾米', 'DELETE', '/user/blocks/101')
  expect(await followed('艾米')).toBe(false)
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

it('reviews what was written, and keeps the votes of a changed post', async () => {
  const write = (method: string, path: string, body: object) =>
    call('艾米', method, path, { content: '今天也很好 #新话题', images: [], ...body })
  expect((await write('POST', '/community/posts', {})).code).toBe('COMMUNITY_REQUIRED')
  expect((await write('POST', '/community/posts', { community_id: 8 })).code).toBe('PRIVATE_COMMUNITY')
  const poll = { question: '一顿几克', options: ['20', '7', '不限'] }
  expect((await write('POST', '/community/posts', { community_id: 7, poll })).code).toBe('POST_TYPE_NOT_ALLOWED')
  const { post } = (await write('POST', '/community/posts', { community_id: 3, poll, topics: [{ name: '猫咪日常' }] })).data as never as {
    post: CommunityPost
  }
  expect(post).toMatchObject({
    audit_status: 'pending',
    community: { name: '橘猫联盟' },
    topics: [{ name: '新话题' }, { name: '猫咪日常' }],
    poll: { options: poll.options.map(text => ({ text })) },
  })
  expect((await call('老陈', 'GET', `/community/posts/${post.id}`)).code).toBe('NOT_FOUND')
  const isListed = async (who: string) => (await feed(who)).some(({ id }) => id === post.id)
  expect([await isListed('艾米'), await isListed('老陈'), await isListed('')]).toEqual([true, false, false])
  await call('艾米', 'POST', `/community/posts/${post.id}/poll/vote`, { option_id: post.poll!.options[0]!.id })
  const changed = (await write('PUT', `/community/posts/${post.id}`, { community_id: 3 })).data as never as { post: CommunityPost }
  expect(changed.post.poll?.total_vote_count).toBe(1)
})

it('reviews no diary entry, and leaves the pet of an old post with it', async () => {
  type Posts = { posts: CommunityPost[] }
  const own = async () => ((await call('艾米', 'GET', '/community/users/1/posts?limit=50')).data as never as Posts).posts
  const diary = (await own()).find(post => post.visibility === 'private' && post.pet)!
  const { pet_id } = diary
  expect((await call('艾米', 'DELETE', `/pets/${pet_id}`)).code).toBe('OK')
  await call('艾米', 'PUT', `/community/posts/${diary.id}`, { content: '改过的', images: [], pet_id, visibility: 'private' })
  expect((await own()).find(({ id }) => id === diary.id)).toMatchObject({ content: '改过的', audit_status: 'approved', pet: diary.pet })
})

it('keeps diaries to their writer, by the days of their own month', async () => {
  const { id } = (await call('老陈', 'POST', '/diaries', { content: '面包今天很乖' })).data as never as { diary: { id: number } } & {
    id: number
  }
  expect(id).toBeUndefined()
  const start = new Date()
  start.setHours(0, 0, 0, 0)
  const day = `start_date=${start.toISOString()}&end_date=${new Date(start.getTime() + 86_400_000).toISOString()}`
  const contents = async (who: string) =>
    ((await call(who, 'GET', `/diaries?${day}`)).data as never as { diaries: { content: string }[] }).diaries.map(({ content }) => content)
  expect([await contents('老陈'), await contents('小满')]).toEqual([expect.arrayContaining(['面包今天很乖']), []])
  expect((await call('老陈', 'GET', `/diaries/calendar?${day}`)).data).toMatchObject({ summaries: [{ day: 1 }] })
})

it('lets nobody change or delete what somebody else has written', async () => {
  const post = (await feed('')).find(one => one.author?.nickname === '栗子炒年糕' && one.comment_count)!
  const { data } = await ask<{ comments: { id: number; author: { nickname: string } }[] }>(
    '艾米',
    'GET',
    `/community/posts/${post.id}/comments`,
  )
  const comment = data.comments.find(({ author }) => author.nickname !== '小满')!
  const { diary } = (await ask<{ diary: { id: number } }>('老陈', 'POST', '/diaries', { content: '面包吐了一次' })).data
  const refused = [
    await call('小满', 'PUT', `/community/posts/${post.id}`, { content: '换掉', community_id: 3 }),
    await call('小满', 'DELETE', `/community/comments/${comment.id}`),
    await call('小满', 'DELETE', `/diaries/${diary.id}`),
  ]
  expect(refused.map(({ code }) => code)).toEqual(['NOT_YOUR_POST', 'NOT_YOUR_COMMENT', 'NOT_FOUND'])
})

it('shows a comment under review to its writer alone', async () => {
  const [{ id }] = (await feed('')) as [CommunityPost]
  await call('小满', 'POST', `/community/posts/${id}/comments`, { content: '还没人看过的评论' })
  const reads = async (who: string) =>
    JSON.stringify((await call(who, 'GET', `/community/posts/${id}/comments`)).data).includes('还没人看过的评论')
  expect([await reads('小满'), await reads('老陈'), await reads('')]).toEqual([true, false, false])
})

it('keeps a private community to its members', async () => {
  const lists = async (who: string) =>
    JSON.stringify((await call(who, 'GET', '/community/communities?limit=50')).data).includes('滨江遛狗老邻居')
  expect([await lists('老陈'), await lists('小满'), await lists('')]).toEqual([true, false, false])
  expect((await call('小满', 'POST', '/community/communities/8/members')).code).toBe('PRIVATE_COMMUNITY')

  const written = await ask<{ post: CommunityPost }>('老陈', 'POST', '/community/posts', { content: '今晚八点，老地方', community_id: 8 })
  const { id } = written.data.post
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] })
  const reads = async (who: string) => [
    (await feed(who)).some(post => post.id === id),
    (await call(who, 'GET', `/community/posts/${id}`)).code === 'OK',
  ]
  expect([await reads('老陈'), await reads('小满'), await reads('')]).toEqual([
    Array(2).fill(true),
    Array(2).fill(false),
    Array(2).fill(false),
  ])
})

it('hands the packed diary to its writer alone', async () => {
  const pack = async (who: string) => (await ask<{ url: string; reused: boolean }>(who, 'POST', '/diaries/export')).data
  const first = await pack('艾米')
  expect((await pack('老陈')).url).not.toBe(first.url)
  expect(await pack('艾米')).toEqual({ url: first.url, reused: true })
})

it('tells nobody who has blocked them before they write to them', async () => {
  await call('橘子汽水', 'POST', '/user/blocks/3')
  const post = (await feed('小满')).find(({ author }) => author?.nickname === '橘子汽水')!
  expect(post.author?.is_blocked).toBe(false)
  const comment = (who: string) => call(who, 'POST', `/community/posts/${post.id}/comments`, { content: '好看' })
  expect([(await comment('小满')).code, (await comment('老陈')).code]).toEqual(['BLOCKED_BY_USER', 'OK'])
})
