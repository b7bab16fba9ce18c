import { expect, it, vi } from 'vitest'

import { refusal, startApp } from '../../../../test/start-app'
import { monthLater } from '../days'
import { formatAmount, isPayable, sanitizeAmount } from './amount'
import { categoryStats, donutGradient, emptyMonth, formatDayLabel, formatMoney, withoutExpense } from './statistics'

it.each([
  ['0012.345', '12.34', '12.34'],
  ['.5', '0.5', '0.50'],
  ['1.2.3', '1.23', '1.23'],
  ['a1b2', '12', '12'],
  ['12.', '12.', '12.00'],
  ['12。5', '12.5', '12.50'],
  ['１２．５', '12.5', '12.50'],
  ['100000', '100000', '100000'],
  ['100001', '', '0.00'],
])('lets "%s" be typed as %s, and tells %s', (typed, amount, told) => {
  expect([sanitizeAmount(typed), formatAmount(sanitizeAmount(typed))]).toEqual([amount, told])
})

it('takes what can be paid', () => expect(['', '0.', '0.01', '100000'].map(isPayable)).toEqual([false, false, true, true]))

it('shares the month out', () => {
  const month = { ...emptyMonth(), totalAmount: 200, categoryBreakdown: { medical: 50, food: 50, gear: 1, old: 99 } }
  const shares = categoryStats(month)
  expect(shares.map(({ name, percent, barPercent }) => [name, percent, barPercent])).toEqual([
    ['饮食', 25, 100],
    ['医疗', 25, 100],
    ['装备', 1, 2],
  ])
  expect(donutGradient(shares, 200)).toBe(
    'conic-gradient(#FF8A3D 0%, #FF8A3D 25%, #FF5A5F 25%, #FF5A5F 50%, #5B8DEF 50%, #5B8DEF 50.5%, #F0F0F2 50.5%, #F0F0F2 100%)',
  )
  expect(donutGradient([], 200)).toBe('none')
})

it('takes a bill out of the sums', () => {
  const pet = { petId: 7, name: '豆包', amount: 30, count: 1 }
  const month = {
    totalAmount: 30,
    dailyAmount: 10,
    oneTimeAmount: 20,
    totalRecords: 2,
    categoryBreakdown: { gear: 20, other: 10 },
    petBreakdown: [pet],
  }
  const bill = { id: 1, petId: 7, amount: 20, category: 'gear', recordedAt: '' }
  expect(withoutExpense(month, bill)).toEqual({
    totalAmount: 10,
    dailyAmount: 10,
    oneTimeAmount: 0,
    totalRecords: 1,
    categoryBreakdown: { other: 10 },
    petBreakdown: [],
  })
})

it('writes sums, days and months', () => {
  vi.setSystemTime('2026-03-01T08:00')
  expect([1234567.5, 12, 0.005, Number.NaN].map(formatMoney)).toEqual(['1,234,567.50', '12', '0.01', '0'])
  expect(['2026-03-01', '2026-02-28', '2025-12-09', ''].map(formatDayLabel)).toEqual(['今天', '昨天', '12月9日', ''])
  expect([monthLater('2026-01', -1), monthLater('2025-12', 1)]).toEqual(['2025-12', '2026-01'])
})

const bills = () => document.querySelectorAll('.page:not([inert]) .bill').length
const openBills = async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list' })
  await app.tap('账单')
  const remove = async (title: string) => {
    // A row takes no tap in the very moment in which it is drawn.
    await app.wait(1)
    await app.tap(title)
    await app.tap('删除这笔')
  }
  return { ...app, remove }
}

it('deletes a bill for good only when nobody wants it back, whatever loads meanwhile', async () => {
  const app = await openBills()
  expect([bills(), app.sees('19 笔')]).toEqual([15, true])
  await app.remove('保险')
  expect([bills(), app.sees('18 笔'), app.sees('已删除 1 笔')]).toEqual([14, true, true])
  await app.tap('上拉加载更多')
  expect(bills()).toBe(18)
  await app.tap('撤销')
  expect([bills(), app.sees('19 笔'), app.requests('DELETE').length]).toEqual([19, true, 0])

  await app.remove('保险')
  await app.remove('药品')
  await app.wait(4000)
  expect([bills(), app.sees('17 笔'), app.requests('DELETE').length]).toEqual([17, true, 2])

  // Whoever goes on may sign out before the time is over.
  await app.remove('罐头湿粮')
  await app.go('/pages/setting/index')
  expect(app.requests('DELETE')).toHaveLength(3)
})

it('brings back a bill that could not be deleted, and only into its own month', async () => {
  const app = await openBills()
  app.answer('DELETE /pets/*/expenses/*', () => refusal(500, 'INTERNAL_ERROR', '稍后再来'))
  await app.remove('保险')
  await app.wait(4000)
  expect([app.sees('删除失败，已恢复'), app.sees('19 笔')]).toEqual([true, true])

  await app.tap('知道了')
  await app.wait(400)
  await app.remove('保险')
  await app.tap('总览')
  await app.tap('上个月')
  await app.wait(400)
  expect(app.seen('2026年2月', '788.40', '删除失败，已恢复')).toEqual({ '2026年2月': true, '788.40': true, '删除失败，已恢复': true })
  await app.tap('知道了')
  await app.tap('下个月')
  expect(app.sees('¥2,483')).toBe(true)
})

it('books a bill, and keeps what was typed when that fails', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-record' })
  expect(app.route()).toBe('pages/weight/bill-list')
  await app.type('金额', '88.8')
  await app.tap('医疗')
  await app.tap('疫苗')
  app.answer('POST /pets/*/expenses', () => new Error('offline'))
  await app.tap('保存这笔')
  expect([app.sees('保存失败，请稍后重试'), (app.find('金额', 'input') as HTMLInputElement).value]).toEqual([true, '88.8'])
  app.answer('POST /pets/*/expenses', (_, own) => own())
  await app.tap('保存这笔')
  expect(app.requests('POST', '/pets/*/expenses').at(-1)?.body).toEqual({
    amount: 88.8,
    category: 'medical',
    subcategory: '疫苗',
    note: '',
    recorded_at: '2026-03-10T02:00:00.000Z',
  })
  expect(app.seen('奶茶 · 医疗 ¥88.80 记好啦', '20')).toEqual({ '奶茶 · 医疗 ¥88.80 记好啦': true, '20': true })
})

it('books a bill on no other pet when its own was removed meanwhile', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list' })
  await app.tap('记一笔')
  await app.tap('豆包')
  await app.tap('医疗')
  await app.type('金额', '88')
  const { call } = await import('../../../../test/backend')
  const { petNamed } = await import('../../../../backend/health/owners')
  await call('艾米', 'DELETE', `/pets/${petNamed('豆包').id}`)
  await app.signInAnew('13800000001')
  const save = () => (app.find('保存这笔', 'button') as HTMLButtonElement).disabled
  expect(save()).toBe(true)
  await app.tap('奶茶')
  expect(save()).toBe(false)
})

it('calls the day of a bill today only as long as it is', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list', now: '2026-03-10T23:59:00' })
  await app.tap('记一笔')
  const day = () => app.find('账单日期').textContent
  expect(day()).toBe('今天 · 3月10日')
  await app.wait(120_000)
  expect(day()).toBe('3月10日')
  await app.tap('今天')
  expect(day()).toBe('今天 · 3月11日')
})

it('leads on to the bills also somebody who tapped something else meanwhile', async () => {
  const app = await startApp({ open: '/pages/mall/index' })
  await Promise.all([app.go('/pages/weight/bill-record'), app.go('/pages/mall/cart')])
  // The bills ask a guest to sign in too.
  const routes = []
  for (let step = 0; step < 2; step += 1) {
    await app.back()
    routes.push(app.route())
  }
  expect(routes).toEqual(['pages/login/index', 'pages/mall/index'])
})

it('shows a bill whose answer was lost once its user gives up', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-record' })
  app.answer('POST /pets/*/expenses', (_, own) => own().then(() => new Error('the line breaks')))
  await app.type('金额', '66')
  await app.tap('医疗')
  await app.tap('保存这笔')
  app.phone.pickers.date = async () => '2026-03-08'
  await app.tap('账单日期')
  await app.tap('关闭')
  await app.wait(400)
  expect(app.sees('¥2,549')).toBe(true)
})

it('begins no second bill over one that is being written', async () => {
  const slow: (() => void)[] = []
  const answers = {
    'GET /pets/expenses/overview': (_: unknown, own: () => Promise<Response>) => new Promise(resolve => slow.push(() => resolve(own()))),
  }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list', answers })
  await app.tap('记一笔')
  await app.tap('记一笔')
  slow.at(-1)!()
  await app.settle()
  await app.type('金额', '77')
  for (const answer of slow) answer()
  await app.settle()
  expect(app.find('金额', 'input')).toHaveProperty('value', '77')
})

it('keeps the list as long as it was when a bill could not be booked', async () => {
  const app = await openBills()
  await app.tap('上拉加载更多')
  await app.tap('记一笔')
  await app.type('金额', '66')
  await app.tap('医疗')
  app.answer('POST /pets/*/expenses', () => new Error('offline'))
  await app.tap('保存这笔')
  await app.tap('关闭')
  await app.wait(400)
  expect(bills()).toBe(19)
})

it('lets the user go on from a month that could not be loaded', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list' })
  app.answer('GET /pets/expenses/overview', () => new Error('offline'))
  await app.tap('上个月')
  expect(app.seen('2026年2月', '重新加载', '¥0')).toEqual({ '2026年2月': true, 重新加载: true, '¥0': false })
  app.answer('GET /pets/expenses/overview', (_, own) => own())
  await app.tap('下个月')
  expect(app.seen('2026年3月', '¥2,483')).toEqual({ '2026年3月': true, '¥2,483': true })
})

it('shows no sums without the bill that was just booked', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-record' })
  await app.type('金额', '66')
  await app.tap('医疗')
  app.answer('GET /pets/expenses/overview', () => new Error('offline'))
  await app.tap('保存这笔')
  expect(app.seen('重新加载', '¥2,483', '记好啦')).toEqual({ 重新加载: true, '¥2,483': false, 记好啦: true })
  app.answer('GET /pets/expenses/overview', (_, own) => own())
  await app.tap('重新加载')
  expect(app.sees('¥2,549')).toBe(true)
})

it('takes the next bill while a month is on its way', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list' })
  const slow = app.hold('GET /pets/expenses/overview')
  await app.tap('上个月')
  await app.tap('记一笔')
  expect(document.querySelector('[role="dialog"]')).not.toBeNull()
  slow.release()
})

it('reads sums that are sent as text', async () => {
  const summary = { totalAmount: '120.50', totalRecords: '2', petBreakdown: [{ petId: 1, name: '豆包', amount: '120.50', count: '2' }] }
  const answers = { 'GET /pets/expenses/overview': () => ({ summary }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list', answers })
  expect(app.sees('豆包¥120.502 笔')).toBe(true)
})

it.each(['重新加载', '记一笔'])('asks nobody for a first pet whose pets could not be loaded, and books after %s', async way => {
  const answers = { 'GET /pets/expenses/overview': () => new Error('offline') }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list?record=1', answers })
  await app.tap('记一笔')
  expect(app.sees('请先添加宠物')).toBe(false)
  app.answer('GET /pets/expenses/overview', (_, own) => own())
  await app.tap(way)
  expect(document.querySelector('[role="dialog"]')).not.toBeNull()
  await app.type('金额', '66')
  await app.tap('医疗')
  app.answer('GET /pets/expenses/overview', () => new Error('offline'))
  await app.tap('保存这笔')
  await app.wait(400)
  app.answer('GET /pets/expenses/overview', (_, own) => own())
  await app.tap('重新加载')
  expect(document.querySelector('[role="dialog"]')).toBeNull()
})

it('books each bill as it was chosen, and begins the next one anew', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/index' })
  const { petNamed } = await import('../../../../backend/health/owners')
  const bean = petNamed('豆包').id
  await app.go(`/pages/weight/bill-record?petId=${bean}`)
  await app.type('金额', '12.5')
  await app.tap('饮食')
  await app.tap('主粮')
  await app.tap('医疗')
  await app.type('备注', ' 给耳朵滴药 ')
  app.phone.pickers.date = async () => '2026-02-27'
  await app.tap('账单日期')
  await app.tap('保存这笔')
  await app.wait(400)
  expect(app.seen('豆包 · 医疗 ¥12.50 记好啦', '2026年2月')).toEqual({ '豆包 · 医疗 ¥12.50 记好啦': true, '2026年2月': true })

  await app.tap('记一笔')
  await app.type('金额', '30')
  await app.tap('检查')
  await app.tap('检查')
  // The latest day that is offered.
  app.phone.pickers.date = async options => options?.end ?? '2026-12-31'
  await app.tap('账单日期')
  await app.tap('保存这笔')
  const bill = { category: 'medical', subcategory: null }
  expect(app.requests('POST', '/pets/*/expenses').map(({ path, body }) => [path, body])).toEqual([
    [`/pets/${bean}/expenses`, { ...bill, amount: 12.5, note: '给耳朵滴药', recorded_at: '2026-02-27T02:00:00.000Z' }],
    [`/pets/${bean}/expenses`, { ...bill, amount: 30, note: '', recorded_at: '2026-03-10T02:00:00.000Z' }],
  ])
})

it('tries the same bill again however late, and another one once its day was changed', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-record' })
  let fail = () => {}
  app.answer('POST /pets/*/expenses', () => new Promise(resolve => (fail = () => resolve(new Error('offline')))))
  await app.type('金额', '66')
  await app.tap('医疗')
  const saveInVain = async () => {
    await app.tap('保存这笔')
    // It stays open as long as it saves.
    await app.tap('关闭')
    fail()
    await app.wait(90_000)
  }
  await saveInVain()
  await saveInVain()
  app.phone.pickers.date = async () => '2026-03-08'
  await app.tap('账单日期')
  await saveInVain()
  expect(app.requests('POST', '/pets/*/expenses').map(({ body }) => body)).toMatchObject([
    { amount: 66, recorded_at: '2026-03-10T02:00:00.000Z' },
    { amount: 66, recorded_at: '2026-03-10T02:00:00.000Z' },
    { amount: 66, recorded_at: '2026-03-08T02:03:00.000Z' },
  ])
})

it('shows a bill under its own pet and day, and deletes the one whose row was swiped', async () => {
  const bill = { category: 'medical', amount: '12.50' }
  const records = [
    { ...bill, id: 21, petId: 1, subcategory: '检查', recordedAt: '2026-03-09T01:00:00.000Z' },
    { ...bill, id: 22, petId: 2, subcategory: '驱虫', recordedAt: '2026-03-08T17:30:00.000Z' },
  ]
  const pets = [
    { id: 1, name: '豆包' },
    { id: 2, name: '奶茶' },
  ]
  const answers = { 'GET /pets/expenses/overview': () => ({ records, pets, summary: { totalAmount: 25, totalRecords: 2 } }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/bill-list', answers })
  await app.tap('账单')
  expect(app.seen('昨天¥25', '检查豆包 · 医疗', '驱虫奶茶 · 医疗')).toEqual({
    '昨天¥25': true,
    '检查豆包 · 医疗': true,
    '驱虫奶茶 · 医疗': true,
  })
  await app.swipe('驱虫奶茶 · 医疗', -120)
  await app.tap('删除驱虫')
  await app.wait(4000)
  expect(app.requests('DELETE').map(({ path }) => path)).toEqual(['/pets/2/expenses/22'])
})
