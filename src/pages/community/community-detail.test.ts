import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'
import { ruleItemsOf, topicChipsOf } from './community-detail/community'

it('joins and leaves', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/community/community-detail?communityId=3' })
  await app.tap('加入')
  expect(app.seen('已加入社区', '已加入')).toEqual({ 已加入社区: true, 已加入: true })
  await app.tap('已加入')
  expect([app.sees('已退出社区'), app.find('加入', 'button').textContent?.trim()]).toEqual([true, '加入'])
})

it('shows an unknown community as missing', async () => {
  const app = await startApp({ open: '/pages/community/community-detail?id=abc' })
  await app.signInAnew('13800000001')
  expect([app.sees('社区不存在'), app.requests('GET', '/community/communities/0/posts').length]).toEqual([true, 0])
})

it('offers another try when the network is cut, and none for a community that is gone', async () => {
  const app = await startApp({
    signedIn: '小满',
    open: '/pages/community/community-detail?id=3',
    answers: { 'GET /community/communities/3': () => new Error('cut') },
  })
  expect(app.seen('加载失败', '社区不存在')).toEqual({ 加载失败: true, 社区不存在: false })
  app.answer('GET /community/communities/3', (_, own) => own())
  await app.tap('重新加载')
  expect(app.sees('橘猫联盟')).toBe(true)
  await app.wait(4000)
  app.answer('GET /community/communities/3', () => ({}))
  app.modules.phone.bus.emit('diaryPublished', { community_id: 4 })
  await app.settle()
  expect(app.sees('橘猫联盟')).toBe(true)
  app.modules.phone.bus.emit('diaryPublished', { postId: 1 })
  await app.settle()
  expect(app.seen('社区不存在', 'nothing to show')).toEqual({ 社区不存在: true, 'nothing to show': false })
})

it('takes topics before tags, and four rules at most', () => {
  const community = (fields: object) => ({ id: 1, tags: ['猫', '狗', '兔', '鸟'], ...fields }) as never
  expect([
    topicChipsOf(community({})),
    topicChipsOf(community({ topics: [] })),
    topicChipsOf(community({ topics: [{ label: 'A' }, 'B'] })),
  ]).toEqual([['猫', '狗', '兔'], [], ['A', 'B']])
  expect(ruleItemsOf(community({ rules: [...'abcde'].map(name => ({ name })) }))).toEqual(['a', 'b', 'c', 'd'])
  expect(ruleItemsOf(community({ rules: [{ enabled: 0, name: 'a' }] }))).toHaveLength(3)
})
