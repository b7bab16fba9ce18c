import { expect, it } from 'vitest'

import { refusal, startApp } from '../../test/start-app'

async function open(signedIn = '艾米') {
  const app = await startApp({ signedIn, open: '/pages/community/report' })
  const { useCommunityStore, isCommunityJoined } = await import('./community')
  const store = useCommunityStore()
  const joined = () => store.communityOptions.filter(isCommunityJoined).map(({ id }) => id)
  return { app, store, joined }
}

it('asks for hot topics only when it holds too few', async () => {
  const { app, store } = await open()
  const limits = () => app.requests('GET', '/community/topics/hot').map(({ query }) => query.limit)
  const topics = Array.from({ length: 10 }, (_, index) => ({ id: index + 1, label: `话题${index}` }))
  app.answer('GET /community/topics/hot', () => ({ topics: [...topics, { id: '0', name: 'x' }, { id: 99 }, null] }))
  expect(await store.fetchHotTopics({ limit: '' })).toHaveLength(10)
  expect(await store.fetchHotTopics({ limit: 5 })).toHaveLength(5)
  await store.fetchHotTopics({ limit: 100 })
  await store.fetchHotTopics({ limit: -5, force: true })
  expect(limits()).toEqual(['10', '30', '1'])
})

it('keeps what it holds when the backend fails', async () => {
  const { app, store } = await open()
  app.answer('GET /community/communities', () => refusal(500, 'NO'))
  expect([await store.ensureCommunities(), store.communitiesLoaded, Boolean(store.communitiesError)]).toEqual([[], true, true])
  app.answer('GET /community/communities', (_, own) => own())
  expect((await store.ensureCommunities(false, 3)).length).toBe(3)
  expect(store.communityOptions.some(({ normalized_name }) => normalized_name === 'official-general')).toBe(false)
})

it('lays the few fields that a post has over the whole record', async () => {
  const { app, store } = await open()
  await store.ensureCommunities()
  const before = store.communities.map(({ id }) => id)
  store.setCommunity({ id: 3, name: '橘猫联盟', viewerMembership: { status: 'ACTIVE' } })
  expect(store.communityMap[3]).toMatchObject({ intro: expect.stringContaining('橘猫'), member_count: 4102 })
  app.answer('GET /community/communities/6', () => ({ community: { id: 6, viewerMembership: { status: 'active' } } }))
  expect((await store.fetchCommunityDetail(6))?.viewer_membership).toEqual({ status: 'active' })
  store.setCommunity({ id: 77, name: '新的' })
  store.setCommunity({ id: 78, name: '广场', normalizedName: ' Official-General ' })
  expect([store.setCommunity({ name: 'x' }), store.communities.map(({ id }) => id)]).toEqual([null, [77, ...before]])
})

it('still knows of a membership when a slow answer from before it arrives', async () => {
  const { app, store, joined } = await open()
  const slow = app.hold('GET /community/communities/3')
  const detail = store.fetchCommunityDetail(3)
  await slow.arrived
  await store.joinCommunity(3)
  slow.release()
  await detail
  expect(joined()).toContain(3)
})

it('joins, leaves, and shows nobody the memberships of another', async () => {
  const { store, joined } = await open()
  await store.ensureCommunities()
  await store.joinCommunity(3)
  expect(joined().toSorted()).toEqual([2, 3, 4])
  await store.leaveCommunity(3)
  expect(joined().toSorted()).toEqual([2, 4])

  const { applyLoginSession, clearSession } = await import('@/utils/api/session')
  const { apiClient } = await import('@/utils/api/client')
  await clearSession()
  await store.ensureCommunities()
  expect(joined()).toEqual([])
  const grant = await apiClient.post('/user/login/password', { identifier: '13800000003', password: 'pawlyra123' })
  await applyLoginSession(grant as never, { userInfo: { id: 3 } })
  await store.ensureCommunities()
  expect(joined()).toEqual([5])
})
