import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../../test/start-app'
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

it('saves what was changed in a plan, leaves the rest of it alone, and keeps it with its pet', async () => {
  const plan = {
    id: 7,
    petId: 1005,
    title: '过节的一小碗',
    goal: '低脂',
    mealTime: '全家吃饭的时候',
    servings: 2,
    calories: 96,
    prepMinutes: 20,
    ingredients: [
      { name: '虾仁', amount: 2, unit: '只', note: '不放盐' },
      { name: '盐', amount: 0, unit: 'g' },
      { name: '蛋黄', amount: 0.5, unit: '个' },
    ],
    steps: [{ title: '煮', description: '煮八分钟。' }, { title: '拌' }],
    tips: '第二天加热水拌开。',
  }
  const answers = { 'GET /pets/*/meal-plans/*': () => ({ plan }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/create?planId=7&petId=1005', answers })
  await app.tap('删除食材 2')
  await app.tap('更新餐谱')
  const saved = {
    title: '过节的一小碗',
    goal: '低脂',
    meal_time: '全家吃饭的时候',
    servings: 2,
    ingredients: [
      { name: '虾仁', amount: 2, unit: '只', note: '不放盐' },
      { name: '蛋黄', amount: 0.5, unit: '个', note: '' },
    ],
    steps: [
      { title: '煮', description: '煮八分钟。' },
      { title: '拌', description: '' },
    ],
    tips: '第二天加热水拌开。',
    calories: 96,
    prep_minutes: 20,
  }
  // This plan is unknown to the backend.
  await app.tap('知道了')
  const { useAuthStore } = await import('@/stores/auth')
  const auth = useAuthStore()
  auth.setSelectedPet(auth.petList.find(({ name }) => name === '豆包')!)
  await app.tap('已完成制作', '[role="switch"]')
  app.answer('PUT /pets/*/meal-plans/*', () => ({}))
  await app.tap('更新餐谱')
  expect(app.requests('PUT').map(({ path, body }) => [path, body])).toEqual([
    ['/pets/1005/meal-plans/7', saved],
    ['/pets/1005/meal-plans/7', { ...saved, preparedToday: true }],
  ])
})

it('saves no amount that can’t be read', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/create' })
  await app.type('餐谱名称', '夜宵')
  await app.type('食材 1名称', '虾仁')
  const told: boolean[] = []
  for (const [field, typed, words] of [
    ['食材 1用量', '1.2.3', '请输入正确的食材用量'],
    ['食材 1用量', '-5', '请输入正确的食材用量'],
    ['卡路里', '20001', '卡路里范围不正确'],
    ['准备时间', '1.2.3', '准备时长范围不正确'],
  ] as const) {
    await app.type(field, typed)
    await app.tap('保存餐谱')
    told.push(app.sees(words))
    await app.type(field, '')
  }
  expect([told, app.requests('POST', '/pets/*/meal-plans')]).toEqual([[true, true, true, true], []])
})

it('shows the plans of the pet that was chosen, and loads them once more where that has failed', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/meal-plan/index' })
  app.answer('GET /pets/*/meal-plans', () => refusal(500, 'INTERNAL_ERROR'))
  await app.tap('奶茶')
  await app.tap('豆包', '[role="dialog"] button')
  await app.wait(400)
  await app.tap('知道了')
  await app.wait(400)
  expect(app.seen('餐谱加载失败，请稍后重试', '鸡胸肉南瓜减脂餐')).toEqual({ '餐谱加载失败，请稍后重试': true, 鸡胸肉南瓜减脂餐: false })
  app.answer('GET /pets/*/meal-plans', (_, own) => own())
  await app.tap('重新加载')
  await app.tap('查看详情')
  expect(app.seen('牛肉胡萝卜饭', '120g')).toEqual({ 牛肉胡萝卜饭: true, '120g': true })
  await app.tap('新建餐谱')
  expect(app.seen('豆包', '奶茶')).toEqual({ 豆包: true, 奶茶: false })
})
