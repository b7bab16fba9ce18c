import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../../test/start-app'
import { activityCards, formatActivityDate } from './activities'
import { describeReward, resolveStreakReward, weekDays } from './streak'

it('says when an activity is', () => {
  const cases: [Parameters<typeof formatActivityDate>[0], string][] = [
    [{ start_time: '2026-05-01T00:00:00', end_time: '2026-05-03T00:00:00' }, '5月1日-5月3日'],
    [{ startTime: '2026-05-01T08:00:00', endTime: '2026-05-01T20:00:00' }, '5月1日'],
    [{ date_text: '5月1日 至 5月3日 · 线下' }, '5月1日至5月3日'],
    [{ date_text: '2026/05/01 / 线下' }, '5月1日'],
    [{ end_time: '2026-05-03T00:00:00' }, '长期'],
  ]
  for (const [activity, text] of cases) expect(formatActivityDate(activity)).toBe(text)
  expect(activityCards([]).map(({ title }) => title)).toEqual(['城市萌宠嘉年华', '新手养猫训练营', '领养代替购买'])
})

it('lights the days of the streak, back into last week', () => {
  const wednesday = new Date('2026-03-11T10:00:00').getTime()
  const lit = (streak: number, today: boolean) => weekDays(streak, today, wednesday).flatMap(({ name, on }) => (on ? name : []))
  expect({ checkedIn: lit(3, true), notYet: lit(3, false), long: lit(9, false) }).toEqual({
    checkedIn: ['一', '二', '三'],
    notYet: ['一', '二', '日'],
    long: ['一', '二', '四', '五', '六', '日'],
  })
})

it('tells how far the reward of a streak is', () => {
  const reward = resolveStreakReward({ streak_reward: { goal_days: 7, reward_name: '贴纸' } })!
  expect(describeReward(reward, 5)).toEqual({ text: '再签到 2 天即可领取「贴纸」', progress: 71 })
  expect(describeReward(reward, 9)).toEqual({ text: '「贴纸」已解锁，快去看看吧', progress: 100 })
  expect(resolveStreakReward({ reward: { enabled: false, goal: 7, name: '贴纸' } })).toBeUndefined()
})

it('counts the week from the day on which it is seen', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/activity/index' })
  const today = () => document.querySelector('.streak__week .today')?.textContent?.trim()
  await app.tap('连续登录')
  expect(today()).toBe('二')
  await app.tap('今日已签到')
  await app.go('/pages/blog/index')
  await app.wait(2 * 86_400_000)
  await app.back()
  await app.tap('连续登录')
  expect(today()).toBe('四')
})

it('teaches one piece a day', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/activity/index' })
  await app.tap('每日一学')
  await app.wait(400)
  await app.tap('我已读完，完成学习')
  await app.wait(500)
  expect(app.seen('已完成学习', '已学习')).toEqual({ 已完成学习: true, 已学习: true })
})

it('unlocks a rating, also for a guest who passes on it', async () => {
  const app = await startApp({ open: '/pages/activity/food-brand-detail?id=2' })
  expect(app.sees('评分后查看社区评分')).toBe(true)
  await app.tap('我要评分')
  await app.tap('没吃过 / 不了解，先跳过')
  await app.wait(400)
  expect(app.seen('已为你显示参考评分', '4.4')).toEqual({ 已为你显示参考评分: true, '4.4': true })
  await app.go('/pages/activity/food-brand-detail?id=1')
  await app.tap('我要评分')
  await app.tap('没吃过 / 不了解，先跳过')
  expect(app.sees('3 人评价')).toBe(true)
})

it('says why brands are missing, where the backend does', async () => {
  const closed = () => refusal(503, 'MAINTENANCE', '榜单维护中')
  const answers = { 'GET /pet-food-brands': closed, 'GET /pet-food-brands/*': () => refusal(404, 'NOT_FOUND', '品牌不存在') }
  const app = await startApp({ open: '/pages/activity/index', answers })
  const told: Record<string, boolean> = { index: app.sees('榜单维护中') }
  for (const [page, text] of [
    ['brand/food-brand-list', '榜单维护中'],
    ['food-brand-detail?id=77', '品牌不存在'],
  ] as const) {
    await app.go(`/pages/activity/${page}`)
    await app.tap('知道了')
    await app.wait(400)
    told[page] = app.sees(text)
  }
  expect(told).toEqual({ index: true, 'brand/food-brand-list': true, 'food-brand-detail?id=77': true })
})

it('counts the brands that came where the backend counts none', async () => {
  const brands = [{ id: 1, name: '山野猫粮' }, { name: '没有编号' }]
  const app = await startApp({ open: '/pages/activity/brand/food-brand-list', answers: { 'GET /pet-food-brands': () => ({ brands }) } })
  expect(app.seen('共 1 款', '没有编号')).toEqual({ '共 1 款': true, 没有编号: false })
})

it('rates a brand, and tells the list below', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/activity/brand/food-brand-list' })
  await app.tap('三餐四季')
  await app.tap('我要评分')
  await app.tap('提交评分')
  expect(app.sees('请先选择星级评分')).toBe(true)
  await app.tap('2 分')
  await app.type('说说体验', '面包闻了闻，走了')
  await app.tap('提交评分')
  await app.wait(600)
  expect(app.seen('评分成功', '修改我的评分', '面包闻了闻，走了')).toEqual({ 评分成功: true, 修改我的评分: true, '面包闻了闻，走了': true })
  await app.back()
  expect(app.sees('2.0（我的评分）')).toBe(true)
})
