import { expect, it, vi } from 'vitest'

import { startApp } from '../../../../test/start-app'
import { readDietSummary, readExpenseSummary, readHealthOverview, readMealPlanSummary, readReminderStats } from './summaries'
import { describeDiet, describeNearest, describeNextReminder } from './texts'

const reminder = (status: string, nextTriggerAt: string, title: string) => ({ status, nextTriggerAt, title }) as never

it('reads the summaries', () => {
  const pagination = { page: 1, pageSize: 5, total: 7, totalPages: 2 }
  expect(readDietSummary({ summary: { totalRecords: 0, todayWaterAmount: 0 }, pagination })).toMatchObject({
    totalRecords: 7,
    todayWaterAmount: 0,
  })
  expect(readMealPlanSummary({ summary: { totalPlans: 0 }, pagination }).totalPlans).toBe(0)
  expect(readMealPlanSummary({ summary: { totalPlans: '0', recentMealTimes: '早餐' } as never })).toMatchObject({
    totalPlans: 0,
    recentMealTimes: [],
  })
  expect([19.999, 0.125, 'x'].map(monthlyAmount => readExpenseSummary({ monthlyAmount: monthlyAmount as number }).monthlyAmount)).toEqual([
    20, 0.13, 0,
  ])
  expect(readHealthOverview({ upcomingCount: '3' as never }).upcomingCount).toBe(0)
  const list = [reminder('active', 'soon', 'a'), reminder('active', '2026-03-12T09:00', 'b'), reminder('paused', '2026-03-10T09:00', 'c')]
  expect(readReminderStats(list)).toMatchObject({ total: 3, active: 2, nextTitle: 'b' })
})

it.each([
  ['2026-03-10', '今天'],
  ['2026-03-12', '后天'],
  ['2026-03-13', '还有3天'],
  ['2026-03-18', '3月18日'],
  ['2026-03-05', '5天前'],
  ['soon', '时间待定'],
])('says when %s is', (nextDueDate, words) => {
  vi.setSystemTime('2026-03-10T22:00')
  expect(describeNearest({ category: 'vaccine', itemName: '', nextDueDate, nextDoseNumber: 2 })).toBe(`${words} · 疫苗 · 第2针`)
})

it('tells the next reminder and the last meal', () => {
  vi.setSystemTime('2026-03-10T22:00')
  const next = { total: 1, active: 1, nextTriggerAt: '2026-03-12T08:05', nextTitle: '喂药', nextPetId: 1 }
  expect(describeNextReminder(next, [{ id: 1, name: '豆包' }])).toBe('3月12日 · 08:05 · 喂药 · 豆包')
  const meal = { id: 1, recordedAt: '', categoryLabel: '自制' }
  expect(describeDiet(meal)).toBe('自制 · 已记录')
  expect(describeDiet({ ...meal, items: [{ name: '鸡胸肉' }, '南瓜', '蛋黄'], amount: 0, unit: 'g' })).toBe('自制 · 鸡胸肉、南瓜 · 0g')
})

it('shows each pet how it stands, and a failed refresh keeps that', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/index' })
  expect(app.seen('共 54 条记录', '鸡胸肉南瓜减脂餐', '下次提醒：今天')).toEqual({
    '共 54 条记录': true,
    鸡胸肉南瓜减脂餐: false,
    '下次提醒：今天': true,
  })
  await app.tap('奶茶')
  await app.tap('小灰', '[role="dialog"] button')
  expect(app.seen('共 1 条记录', '记录自制餐，随时复用')).toEqual({ '共 1 条记录': true, '记录自制餐，随时复用': true })

  app.answer('GET /pets/*/weights', () => new Error('offline'))
  await app.go('/pages/weight/record')
  await app.back()
  expect(app.sees('共 1 条记录')).toBe(true)
})

it('shows what there is once the line is back', async () => {
  const app = await startApp({ signedIn: '艾米' })
  app.answer('GET /pets/*/weights', () => new Error('offline'))
  await app.go('/pages/weight/index')
  expect(app.sees('共 54 条记录')).toBe(false)
  app.answer('GET /pets/*/weights', (_, own) => own())
  dispatchEvent(new Event('online'))
  await app.settle()
  expect(app.sees('共 54 条记录')).toBe(true)
})

it('leads to the records of the pet that it shows, with nothing of another one while they can’t be loaded', async () => {
  const summary = { latestWeight: 512, changeDirection: 'down', changeValue: -3, unit: 'g', totalRecords: 2 }
  const answers = {
    'GET /pets/*/weights': () => ({ summary }),
    'GET /pets/*/expenses': () => ({ summary: { monthlyAmount: 88.5, totalRecords: 3 } }),
  }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/index', answers })
  expect(app.seen('512g', '下降 3.00g', '60ml', '¥88.50')).toEqual({ '512g': true, '下降 3.00g': true, '60ml': true, '¥88.50': true })
  app.answer('GET /pets/*/weights', () => new Error('offline'))
  await app.tap('奶茶')
  await app.tap('豆包', '[role="dialog"] button')
  await app.wait(400)
  expect(app.seen('512g', '暂无体重记录', '60ml')).toEqual({ '512g': false, 暂无体重记录: true, '60ml': false })
  app.answer('GET /pets/*/weights', (_, own) => own())
  for (const card of ['查看体重', '查看餐谱']) {
    await app.tap(card)
    expect(app.seen('豆包', '奶茶')).toEqual({ 豆包: true, 奶茶: false })
    await app.back()
  }
  expect(app.sees('12.4kg')).toBe(true)
})
