import { expect, it } from 'vitest'

import { startApp } from '../../../../test/start-app'
import { formatUpdatedAt } from './texts'

it.each([
  ['2026-03-10T09:59:30', '1 分钟前更新'],
  ['2026-03-10T09:01', '59 分钟前更新'],
  ['2026-03-10T09:00', '1 小时前更新'],
  ['2026-03-09T10:00', '3月09日更新'],
  ['2026-03-11T10:00', '1 分钟前更新'],
  ['soon', '更新时间未知'],
  [undefined, '尚未更新'],
])('calls a plan of %s %s', (time, text) => expect(formatUpdatedAt(time, new Date('2026-03-10T10:00').getTime())).toBe(text))

it('finds, makes and deletes a plan', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/index' })
  await app.tap('晚餐')
  expect(app.seen('鸡胸肉南瓜减脂餐', '三文鱼西兰花')).toEqual({ 鸡胸肉南瓜减脂餐: true, 三文鱼西兰花: false })

  await app.tap('新建餐谱')
  await app.type('餐谱名称', '夜宵')
  await app.tap('自定义')
  await app.tap('保存餐谱')
  expect(app.sees('请填写喂食场景')).toBe(true)
  await app.type('自定义场景', '下夜班')
  await app.type('食材 1名称', '虾仁')
  await app.tap('保存餐谱')
  expect(app.requests('POST', '/pets/*/meal-plans')[0]?.body).toEqual({
    title: '夜宵',
    meal_time: '下夜班',
    servings: 1,
    ingredients: [{ name: '虾仁', amount: null, unit: '', note: '' }],
    steps: [],
    preparedToday: true,
  })
  await app.wait(600)
  await app.tap('全部')
  await app.tap('删除夜宵')
  await app.tap('删除', '[role="alertdialog"] button, [role="dialog"] button')
  await app.wait(300)
  expect(app.seen('已删除', '夜宵')).toEqual({ 已删除: true, 夜宵: false })
})

it('keeps a search and the sums to what they belong to', async () => {
  const records = Array.from({ length: 10 }, (_, id) => ({ id, title: `餐谱 ${id}`, servings: '2', ingredients: [] }))
  const pagination = { page: 1, pageSize: 10, total: 73, totalPages: 8 }
  const answers = { 'GET /pets/*/meal-plans': () => ({ records, pagination }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/index', answers })
  await app.type('搜索餐谱名称', '鸡')
  await app.tap('查看更多')
  const query = (call: number) => app.requests('GET', '/pets/*/meal-plans').at(call)?.query
  expect(query(1)).toEqual({ page: '2', pageSize: '10' })
  await app.tap('晚餐')
  expect(query(-1)).toMatchObject({ page: '1', mealTime: '晚餐', keyword: '鸡' })

  expect(app.sees('73')).toBe(true)
  const { release } = app.hold('GET /pets/*/meal-plans')
  await app.tap('奶茶')
  await app.tap('小灰', '[role="dialog"] button')
  await app.wait(400)
  expect(app.seen('小灰', '73')).toEqual({ 小灰: true, 73: false })
  release()
})

it('counts servings that are sent as text', async () => {
  const plan = { id: 1, title: '虾仁', servings: '2', ingredients: [{ name: '虾仁' }] }
  const answers = { 'GET /pets/*/meal-plans/*': () => ({ plan }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/create?planId=1', answers })
  await app.tap('增加一份')
  await app.tap('更新餐谱')
  expect(app.requests('PUT')[0]?.body).toMatchObject({ servings: 3 })
})

it('removes one step at a double tap, not the one after it too', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/create' })
  await app.tap('继续添加步骤')
  await app.tap('继续添加步骤')
  for (const number of [1, 2, 3]) await app.type(`步骤 ${number}标题`, `第 ${number} 步`)
  await app.tapTwice('删除步骤 1', '删除步骤 1')
  const titles = [1, 2].map(number => (app.find(`步骤 ${number}标题`, 'input') as HTMLInputElement).value)
  expect(titles).toEqual(['第 2 步', '第 3 步'])
})

it('leaves a plan that is gone', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/create?planId=99999' })
  expect(app.sees('餐谱加载失败')).toBe(true)
  await app.wait(1000)
  expect(app.route()).toBe('pages/weight/index')
})
