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

it('sends a rating as it was given, and changes or takes back that one', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/activity/food-brand-detail?id=2' })
  const sent = () => app.requests('POST', '/pet-food-brands/*/comments').map(({ path, body }) => [path, body])
  const path = '/pet-food-brands/2/comments'
  const first = { rating: 4, content: '面包吃得很香', is_anonymous: true }
  await app.tap('我要评分')
  await app.tap('4 分')
  await app.tap('提交评分')
  expect([app.sees('简单写两句体验再提交吧'), sent()]).toEqual([true, []])
  await app.type('说说体验', ' 面包吃得很香 ')
  await app.tap('匿名评价')
  await app.tap('提交评分')
  await app.wait(600)
  await app.tap('修改我的评分')
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  await app.wait(600)
  expect(app.sees('保存修改')).toBe(false)
  await app.tap('修改我的评分')
  await app.type('说说体验', '换粮以后肚子不舒服')
  await app.tap('保存修改')
  await app.wait(600)
  expect(sent()).toEqual([
    [path, first],
    [path, { ...first, content: '换粮以后肚子不舒服' }],
  ])

  app.find('换粮以后肚子不舒服', 'p').dispatchEvent(new Event('contextmenu', { bubbles: true, cancelable: true }))
  await app.settle()
  for (const step of ['删除', '删除']) {
    await app.tap(step)
    await app.wait(400)
  }
  expect(app.seen('我要评分', '换粮以后肚子不舒服')).toEqual({ 我要评分: true, 换粮以后肚子不舒服: false })
})

it('leads a guest who rates to the sign-in, and shows everybody their own ratings', async () => {
  const pages = ['index', 'brand/food-brand-list', 'food-brand-detail?id=1']
  for (const page of pages) {
    const app = await startApp({ open: `/pages/activity/${page}` })
    const { call } = await import('../../../../test/backend')
    await call('老陈', 'POST', '/pet-food-brands/1/comments', { rating: 2, content: '面包闻了闻，走了' })
    const before = app.sees('我的评分')
    await app.signInAnew('13800000002')
    expect([page, before, app.sees('我的评分')]).toEqual([page, false, true])
  }
  const guest = await startApp({ open: '/pages/activity/food-brand-detail?id=1' })
  await guest.tap('我要评分')
  await guest.tap('2 分')
  await guest.type('说说体验', '面包闻了闻，走了')
  await guest.tap('提交评分')
  await guest.wait(600)
  expect(guest.route()).toBe('pages/login/index')
  await guest.signInAnew('13800000002')
  expect(guest.find('说说体验', 'textarea')).toHaveProperty('value', '面包闻了闻，走了')
  await guest.tap('提交评分')
  expect(guest.requests('POST', '/pet-food-brands/*/comments')).toMatchObject([{ body: { rating: 2, content: '面包闻了闻，走了' } }])
})

it('asks again for brands that did not come, and opens the one that is tapped', async () => {
  const lost = () => new Error('cut')
  const [all, one] = ['GET /pet-food-brands', 'GET /pet-food-brands/*']
  const app = await startApp({ open: '/pages/activity/index', answers: { [all]: lost, [one]: lost } })
  const retry = async (call: string) => {
    app.answer(call, (_, own) => own())
    await app.tap('重新加载')
  }
  await retry(all)
  await app.tap('Northfjord 北湾')
  expect(app.requests('GET', '/pet-food-brands/*').at(-1)?.path).toBe('/pet-food-brands/2')
  await retry(one)
  expect(app.sees('评分后查看社区评分')).toBe(true)

  await app.back()
  app.answer(all, lost)
  await app.go('/pages/activity/brand/food-brand-list')
  await retry(all)
  expect(app.sees('共 12 款')).toBe(true)
  await app.type('搜索宠粮名称、品牌、类型', '没有这种粮')
  await app.wait(300)
  await app.tap('清除搜索')
  expect(app.sees('共 12 款')).toBe(true)
})

it('leads from an activity to where it is held, or says that it leads nowhere', async () => {
  const activities = [
    { id: 1, title: '领养日', link: '/pages/adoption/index', blocked_link: '/pages/blog/index' },
    { id: 2, title: '外地的活动', region_access_open: false, link: '/pages/adoption/index', blocked_link: '/pages/blog/index' },
    { id: 3, title: '晒照片', link: 'https://www.pawlyra.example/photos' },
    { id: 4, title: '还没准备好' },
  ]
  const app = await startApp({ open: '/pages/activity/index', answers: { 'GET /activities/latest': () => ({ activities }) } })
  const opened = async (title: string) => {
    await app.tap(title)
    await app.wait(400)
    const { route, query } = app.modules.phone.topPage()!
    return [route, decodeURIComponent(query.url ?? '')]
  }
  expect(await opened('领养日')).toEqual(['pages/adoption/index', ''])
  await app.back()
  expect(await opened('外地的活动')).toEqual(['pages/feature/unavailable', ''])
  await app.tap('继续前往')
  expect(app.route()).toBe('pages/blog/index')
  await app.back()
  await app.back()
  expect(await opened('晒照片')).toEqual(['pages/web/trusted', 'https://www.pawlyra.example/photos?activityId=3'])
  await app.back()
  expect(await opened('还没准备好')).toEqual(['pages/activity/index', ''])
  expect(app.sees('活动暂未配置跳转')).toBe(true)
})

it('makes up for a check-in that failed, and calls none done that is not', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/activity/index', answers: { 'GET /app/loading': () => new Error('cut') } })
  await app.tap('连续登录')
  app.answer('GET /app/loading', () => ({ check_in: { checked_in_today: false, streak_days: 3 } }))
  await app.tap('立即签到')
  expect(app.seen('签到成功', '签到失败')).toEqual({ 签到成功: false, 签到失败: true })
  app.answer('GET /app/loading', () => ({ check_in: { checked_in_today: true, streak_days: 4 } }))
  await app.tap('立即签到')
  expect(app.seen('签到成功', '今日已签到', '4 天')).toEqual({ 签到成功: true, 今日已签到: true, '4 天': true })
})

it('leads a guest from the daily cards to the sign-in', async () => {
  for (const steps of [['今日宠物知识'], ['连续登录', '立即签到']]) {
    const app = await startApp({ open: '/pages/activity/index' })
    for (const step of steps) await app.tap(step)
    await app.wait(600)
    expect([steps, app.route()]).toEqual([steps, 'pages/login/index'])
  }
})
