import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../../test/start-app'
import { formatTooltipValue, layOutChart, nearestPoint, placeTooltip } from './chart'
import type { WeightRange } from './records'
import { decorateRecords, describeRange, describeTrend, getDateRange, toChartSeries } from './texts'

const at = (id: number, weight: number, recordedAt = '2026-03-01T08:00:00') => ({ id, weight, recordedAt })

it('compares each weight with the one before it', () => {
  const texts = decorateRecords([at(4, 5.5), at(3, 5), at(2, 5.002), at(1, 6.25)], 'kg').map(entry => [
    entry.trendDirection,
    entry.deltaText,
  ])
  expect(texts).toEqual([
    ['up', '较上次 +0.50kg'],
    ['flat', '与上次持平'],
    ['down', '较上次 -1.25kg'],
    ['none', ''],
  ])
})

it.each<[WeightRange, string | undefined, string | undefined]>([
  [{ latestWeightStatus: 'low', latestWeight: 3.8, difference: 0.2 }, '偏轻', '最新体重 3.8kg · 低于下限 0.2kg'],
  [{ latestWeightStatus: 'low', latestWeight: 3.8 }, '偏轻', '最新体重 3.8kg · 略低于建议值'],
  [{ latestWeightStatus: 'high', latestWeight: 7, difference: 0.5 }, '偏重', '最新体重 7kg · 高出上限 0.5kg'],
  [{ latestWeightStatus: 'normal', latestWeight: 12.25 }, '正常', '最新体重 12.3kg · 在健康区间'],
  [{ latestWeight: 5 }, '参考值', '最新体重 5kg · 数据不足'],
  [{ latestWeight: 5, maxWeight: undefined }, undefined, undefined],
])('judges the latest weight: %j', (range, chipText, description) => {
  const text = describeRange({ minWeight: 4, maxWeight: 6.5, unit: 'kg', ...range }, 'g')
  expect([text?.chipText, text?.description]).toEqual([chipText, description])
})

it('tells the trend, and asks for whole days', () => {
  expect(describeTrend({ changeDirection: 'down', changeValue: -0.3 }, 'kg')).toBe('下降 0.30kg')
  expect(describeTrend({ changeDirection: 'flat', changeValue: 0 }, 'kg')).toBe('保持稳定')
  expect(getDateRange('7d', new Date('2026-03-08T10:30').getTime())).toEqual({
    startDate: new Date('2026-03-01T00:00').toISOString(),
    endDate: new Date('2026-03-08T10:30').toISOString(),
  })
  expect(toChartSeries([at(12, 2), at(9, 1)]).map(({ value }) => value)).toEqual([1, 2])
})

it('lays out the chart', () => {
  const chart = (...values: number[]) =>
    layOutChart(
      values.map((value, index) => ({ label: String(index), value })),
      364,
      188,
    )
  const read = (...values: number[]) => chart(...values)?.lines.map(({ label }) => label)
  const dates = (count: number) => chart(...Array.from({ length: count }, () => 1))?.dates.map(({ label }) => Number(label))

  expect(read(4, 9)).toEqual(['10', '8', '7', '5', '4'])
  expect(read(4, 6)).toEqual(['6.2', '5.6', '5.0', '4.4', '3.8'])
  expect(read(5.85, 5.95)).toEqual(['5.96', '5.93', '5.90', '5.87', '5.84'])
  expect(read(0.11, 0.13)).toEqual(['0.132', '0.126', '0.120', '0.114', '0.108'])
  expect(chart(5)?.points).toMatchObject([{ x: 32, y: 86 }])
  expect([chart(), chart(1, Number.NaN)]).toEqual([undefined, undefined])
  expect([dates(8)?.length, dates(9), dates(10), dates(100)]).toEqual([8, [0, 2, 4, 6, 8], [0, 2, 4, 6, 8, 9], [0, 20, 40, 60, 80, 99]])

  const { points } = chart(4, 6)!
  expect(nearestPoint(points, 32, points[0]!.y + 44)?.value).toBe(4)
  expect(nearestPoint(points, 32, points[0]!.y + 45)).toBeUndefined()
  expect(placeTooltip(points[1]!, 364, 188)).toEqual({ left: 332 - 156, top: points[1]!.y + 12 })
  expect(placeTooltip(points[0]!, 100, 188).left).toBe(0)
  expect([1234.5, 123.25, 5.2, -0.125].map(formatTooltipValue)).toEqual(['1235', '123.3', '5.20', '-0.13'])
})

it('records a weight, and shows it in the history below', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history' })
  expect(app.seen('5.85', '偏重', '4-5.4kg')).toEqual({ '5.85': true, 偏重: true, '4-5.4kg': true })
  await app.tap('记录体重')

  await app.tap('保存记录')
  expect(app.sees('请输入体重')).toBe(true)
  await app.type('请输入当前体重', '5.3')
  await app.tap('保存记录')
  expect(app.requests('POST', '/pets/*/weights')[0]?.body).toEqual({
    weight: 5.3,
    unit: 'kg',
    recorded_at: '2026-03-10T10:00:00',
    note: '',
  })
  expect(app.sees('记录成功')).toBe(true)
  await app.wait(1200)
  expect(app.seen('正常', '下降 0.55kg')).toEqual({ 正常: true, '下降 0.55kg': true })
})

it('saves no weight for a pet that nobody has seen', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/record', answers: { 'GET /pets': () => new Error('offline') } })
  await app.type('请输入当前体重', '5.3')
  app.answer('GET /pets', (_, own) => own())
  await app.tap('保存记录')
  expect([app.sees('请选择宠物'), app.sees('奶茶'), app.requests('POST', '/pets/*/weights').length]).toEqual([true, true, 0])
  await app.tap('保存记录')
  expect(app.requests('POST', '/pets/*/weights')).toHaveLength(1)
})

it('shows a pet without a name as chosen', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/record', answers: { 'GET /pets': () => ({ pets: [{ id: 5 }] }) } })
  expect(app.seen('未命名宠物', '请选择宠物')).toEqual({ 未命名宠物: true, 请选择宠物: false })
})

it('finds the pet of its address, also among pets whose ids are texts', async () => {
  const answers = { 'GET /pets': () => ({ pets: ['1005', '1006'].map(id => ({ id, name: `宠物 ${id}` })) }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history?petId=1006', answers })
  expect(app.seen('宠物 1006', '5.05')).toEqual({ '宠物 1006': true, 5.05: true })
})

it('reads numbers that are sent as text, and passes over a record without a weight', async () => {
  const records = [
    { id: 2, weight: '5.2', recordedAt: '2026-03-02T08:00:00' },
    { id: 1, weight: null, recordedAt: '2026-03-01T08:00:00' },
  ]
  const answer = { records, pagination: { page: '1', totalPages: '1' }, summary: { totalRecords: '2', latestWeight: '5.2' } }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history', answers: { 'GET /pets/*/weights': () => answer } })
  expect(app.seen('正常区间', '数据不足以绘制趋势')).toEqual({ 正常区间: true, 数据不足以绘制趋势: false })
  await app.tap('列表')
  expect(app.seen('5.2kg', 'NaN')).toEqual({ '5.2kg': true, NaN: false })
})

it('shows a pet only its own weights, and deletes none of another', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history' })
  await app.tap('列表')
  const slow = app.hold('GET /pets/*/weights')
  await app.go('/pages/weight/record')
  await app.back()
  await slow.arrived
  app.answer('GET /pets/*/weights', (_, own) => own())
  await app.tap('奶茶')
  await app.tap('小灰', '[role="dialog"] button')
  slow.release()
  await app.wait(400)
  expect(app.seen('5.05', '从救助站回来那天才 3.1。', '离 5.4 还有半斤')).toEqual({
    '5.05': true,
    '从救助站回来那天才 3.1。': true,
    '离 5.4 还有半斤': false,
  })

  const remove = async () => {
    await app.tap('删除2026.02.26的记录')
    await app.tap('删除', '[role="alertdialog"] button, [role="dialog"] button')
    await app.wait(400)
  }
  app.answer('DELETE /pets/*/weights/*', () => refusal(500, 'INTERNAL_ERROR', '稍后再来'))
  await remove()
  expect(app.sees('5.05')).toBe(true)
  await app.tap('知道了')
  await app.wait(400)
  app.answer('DELETE /pets/*/weights/*', (_, own) => own())
  await remove()
  expect(app.seen('5.05', '暂无体重记录', '已删除')).toEqual({ '5.05': false, 暂无体重记录: true, 已删除: true })
})

it('shows nothing of the pet before while a new one is looked up', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history' })
  await app.tap('列表')
  expect(app.sees('5.85')).toBe(true)
  const { useAuthStore } = await import('@/stores/auth')
  const slow = app.hold('GET /pets')
  app.answer('GET /pets/*/weights', () => ({ records: [], pagination: { page: 1, totalPages: 1 } }))
  useAuthStore().setSelectedPet({ id: 4711, name: '新来的' })
  await slow.arrived
  await app.wait(100)
  expect(app.sees('5.85')).toBe(false)
  slow.release()
})

it('never takes pets on their way for none', async () => {
  const releases: (() => void)[] = []
  const later = (_: unknown, own: () => Promise<Response>) => new Promise(resolve => releases.push(() => resolve(own())))
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history', answers: { 'GET /pets': later } })
  await app.tap('记录体重')
  expect(app.seen('选择宠物', '添加宠物')).toEqual({ 选择宠物: true, 添加宠物: false })
  for (const release of releases) release()
  await app.settle()
  expect(app.route()).toBe('pages/weight/record')
})

it('never takes pets that could not be loaded for none', async () => {
  const lost = () => new Error('offline')
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history', answers: { 'GET /pets': lost } })
  expect(app.seen('暂无体重记录', '重新加载')).toEqual({ 暂无体重记录: false, 重新加载: true })
  await app.tap('记录体重')
  expect([app.route(), app.sees('请先添加宠物')]).toEqual(['pages/weight/history', false])
  app.answer('GET /pets', (_, own) => own())
  await app.tap('重新加载')
  expect(app.sees('体重趋势')).toBe(true)
  // With pets in hand another failure changes nothing.
  app.answer('GET /pets', lost)
  await app.tap('记录体重')
  await app.back()
  expect(app.sees('体重趋势')).toBe(true)
})

it('saves what a small animal weighed on another day, and after a failure the same once more', async () => {
  const app = await startApp({ signedIn: '会飞的团子', open: '/pages/weight/history' })
  await app.tap('记录体重')
  await app.type('请输入当前体重', '48.25')
  await app.type('备注', '换了新跑轮')
  await app.tap('记录时刻')
  await app.tap('45')
  await app.tap('确定')
  await app.tap('保存记录')
  expect([app.sees('记录时间不能晚于当前时间'), app.requests('POST', '/pets/*/weights').length]).toEqual([true, 0])
  await app.tap('记录日期')
  await app.tap('08日')
  await app.tap('确定')
  await app.tap('记录日期')
  await app.tap('取消')

  app.answer('POST /pets/*/weights', () => refusal(500, 'INTERNAL_ERROR'))
  await app.tap('保存记录')
  await app.tap('知道了')
  await app.wait(1200)
  expect(app.route()).toBe('pages/weight/record')
  app.answer('POST /pets/*/weights', (_, own) => own())
  await app.tap('保存记录')
  const body = { weight: 48.25, unit: 'g', recorded_at: '2026-03-08T10:45:00', note: '换了新跑轮' }
  expect(app.requests('POST', '/pets/*/weights').map(sent => sent.body)).toEqual([body, body])
  await app.wait(1200)
  expect(app.sees('48.25g')).toBe(true)
  await app.tap('列表')
  expect(app.seen('48.25g', '2026.03.08', '10:45', '换了新跑轮')).toEqual({
    '48.25g': true,
    '2026.03.08': true,
    '10:45': true,
    换了新跑轮: true,
  })
})

it('reads all weights of the chosen period for the chart', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history' })
  const before = app.requests().length
  app.answer('GET /pets/*/weights', ({ query: { page } }) => ({ records: [at(Number(page), 5)], pagination: { page, totalPages: 3 } }))
  await app.tap('近一年')
  const period = { pageSize: '100', startDate: '2025-03-09T16:00:00.000Z', endDate: '2026-03-10T02:00:00.000Z' }
  expect(
    app
      .requests()
      .slice(before)
      .map(({ query }) => query),
  ).toEqual(['1', '2', '3'].map(page => ({ page, ...period })))
})

it('leads to the breed of the pet whose weights can’t be judged without it', async () => {
  const pets = [
    { id: 1005, name: '奶茶', breed: '橘猫' },
    { id: 1006, name: '小灰', breed: ' ' },
  ]
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history?petId=1006', answers: { 'GET /pets': () => ({ pets }) } })
  await app.tap('去完善')
  expect([app.route(), app.requests('GET', '/pets/1006').length]).toEqual(['pages/pet/edit', 1])
})

it.each([{ weight_unit: '斤' }, { weight_unit_symbol: '斤' }])('weighs a pet in the unit of its profile: %j', async unit => {
  const answers = { 'GET /pets': () => ({ pets: [{ id: 1005, name: '奶茶', ...unit }] }), 'POST /pets/*/weights': () => ({}) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/record', answers })
  await app.type('请输入当前体重', '11.7')
  await app.tap('保存记录')
  expect(app.sees('当前单位：斤')).toBe(true)
  expect(app.requests('POST', '/pets/*/weights')[0]?.body).toMatchObject({ weight: 11.7, unit: '斤' })
})

it('leaves a weight in the unit in which it was taken', async () => {
  const records = [
    { ...at(2, 48), unit: 'g' },
    { ...at(1, 0.05), unit: 'kg' },
  ]
  const answers = { 'GET /pets/*/weights': () => ({ records, summary: { unit: 'g' } }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/history', answers })
  await app.tap('列表')
  expect(app.seen('48g', '0.05kg')).toEqual({ '48g': true, '0.05kg': true })
})
