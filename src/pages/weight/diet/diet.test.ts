import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../../test/start-app'
import { isCustom, settleBrand } from './brands'
import { normalizeHomemadeItem } from './cache'
import { formatAmountValue, formatHomemadeItems } from './homemade'

it.each([
  [' 鸡胸肉 ', { name: '鸡胸肉', amount: null, unit: '', note: '' }],
  [
    { name: '南瓜', amount: 100.456, unit: ' g ' },
    { name: '南瓜', amount: 100.46, unit: 'g', note: '' },
  ],
  [
    { name: '盐', amount: 0 },
    { name: '盐', amount: 0, unit: '', note: '' },
  ],
  [
    { name: '水', amount: '1.2.3' },
    { name: '水', amount: null, unit: '', note: '' },
  ],
  [{ name: ' ', amount: 5 }, undefined],
  [7, undefined],
])('keeps the ingredient %j', (item, kept) => expect(normalizeHomemadeItem(item)).toEqual(kept))

it.each([
  [[], 12, null, null],
  [[], '自家牌', null, '自家牌'],
  [[12], '12', 12, '12'],
  [[12], 13, '自家牌', '自家牌'],
  [[12], 13, 12, 12],
  [[12], undefined, 13, null],
])('with the brands %j, %j remembered and %j chosen settles on %j', (ids, remembered, chosen, brand) => {
  const brands = ids.map(id => ({ id, name: '麦野' }))
  expect(settleBrand(brands, remembered, chosen)).toBe(brand)
})

it('never takes a name for an id', () => {
  expect([12, '12'].map(id => isCustom([{ id, name: '麦野' }], '12'))).toEqual([true, false])
})

it('tells what was eaten', () => {
  expect([2, 1.5, 0.125, 'x', undefined].map(formatAmountValue)).toEqual(['2', '1.5', '0.13', '', ''])
  expect(
    formatHomemadeItems([{ name: '肉', amount: 1.5, unit: 'g' }, ' ', '菜', { name: '汤', unit: 'ml' }]).map(
      ({ name, amount }) => name + amount,
    ),
  ).toEqual(['肉1.5g', '菜', '汤ml'])
  expect(formatHomemadeItems({} as never)).toEqual([])
})

it('remembers a brand of the user’s own, and forgets no form whose kinds came late', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/weight/diet',
    answers: { 'GET /pets/diets/options': () => new Error('offline') },
  })
  app.answer('GET /pets/diets/options', (_, own) => own())
  await app.tap('保存饮食记录')
  expect(app.sees('请选择类别')).toBe(true)
  await app.tap('保存饮食记录')
  expect(app.sees('请选择品牌')).toBe(true)
  await app.type('输入品牌名称快速筛选', ' 自家牌 ')
  await app.tap('自家牌使用这个名称', '[role="option"]')
  await app.type('请输入摄入量', '30')
  await app.tap('保存饮食记录')
  expect(app.requests('POST', '/pets/*/diets')[0]?.body).toEqual({
    category: 'staple',
    recorded_at: '2026-03-10T10:00:00',
    brand_name: '自家牌',
    amount: 30,
    unit: 'g',
  })
  await app.wait(600)
  expect([app.route(), app.sees('自家牌')]).toEqual(['pages/weight/diet-history', true])
  await app.tap('记录饮食')
  expect((app.find('输入品牌名称快速筛选', 'input') as HTMLInputElement).value).toBe('自家牌')
})

it.each([102, '102'])('sends the brand name "102" as it was typed, also where %j is the id of another brand', async id => {
  const answers = { 'GET /pets/diets/brands': () => [{ id, name: '麦野' }] }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/diet', answers })
  const field = () => (app.find('输入品牌名称快速筛选', 'input') as HTMLInputElement).value
  await app.type('输入品牌名称快速筛选', '102')
  await app.tap('102使用这个名称', '[role="option"]')
  app.find('输入品牌名称快速筛选', 'input').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
  await app.settle()
  expect(field()).toBe('102')
  await app.tap('保存饮食记录')
  const body = app.requests('POST', '/pets/*/diets')[0]?.body
  expect(body).toMatchObject({ brand_name: '102' })
  expect(body).not.toHaveProperty('brand_id')
  await app.wait(600)
  await app.tap('记录饮食')
  expect(field()).toBe(typeof id === 'number' ? '102' : '')
})

it('keeps to itself what another user of the phone has fed', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/diet' })
  const fed = async () => {
    await app.tap('自制')
    return (app.find('食材 1名称', 'input') as HTMLInputElement).value
  }
  await fed()
  await app.type('食材 1名称', '鸡胸肉')
  await app.tap('保存饮食记录')
  await app.wait(600)
  await app.tap('记录饮食')
  expect(await fed()).toBe('鸡胸肉')
  await app.signInAnew('13800000002')
  expect(await fed()).toBe('')
})

it('fills a record from a meal plan, also from one that was changed meanwhile', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/diet' })
  await app.tap('自制')
  await app.tap('从餐谱导入')
  await app.tap('管理餐谱')
  await app.tap('编辑三文鱼西兰花')
  await app.type('食材 1用量', '55')
  await app.tap('更新餐谱')
  expect(app.requests('PUT', '/pets/*/meal-plans/*')[0]?.body).toEqual({
    title: '三文鱼西兰花',
    goal: '毛发',
    meal_time: '午餐',
    servings: 1,
    ingredients: [
      { name: '三文鱼', amount: 55, unit: 'g', note: '去刺' },
      { name: '西兰花', amount: 10, unit: 'g', note: '只要花' },
    ],
    steps: [{ title: '蒸', description: '一起蒸十分钟，压碎。' }],
    prep_minutes: 15,
  })
  await app.wait(600)
  await app.back()
  await app.tap('从餐谱导入')
  await app.tap('三文鱼西兰花', '[role="dialog"] button')
  expect([app.sees('已导入 2 种食材'), (app.find('食材 1用量', 'input') as HTMLInputElement).value]).toEqual([true, '55'])
})

it('saves each kind of food with its own brand, amount and unit, whichever was chosen before', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/diet' })
  await app.type('输入品牌名称快速筛选', '自家牌')
  await app.tap('自家牌使用这个名称', '[role="option"]')
  await app.type('请输入摄入量', '30')
  const slow = app.hold('GET /pets/diets/brands')
  await app.tap('零食')
  await slow.arrived
  app.answer('GET /pets/diets/brands', (_, own) => own())
  await app.tap('营养品')
  slow.release()
  await app.settle()
  await app.tap('保存饮食记录')
  expect(app.sees('请选择品牌')).toBe(true)
  expect(app.seen('亮毛 鱼油', '麦野 磨牙棒')).toEqual({ '亮毛 鱼油': true, '麦野 磨牙棒': false })
  await app.tap('亮毛 鱼油', '[role="option"]')
  await app.type('请输入摄入量', '-2')
  await app.tap('保存饮食记录')
  expect(app.sees('摄入量需为正数')).toBe(true)
  await app.type('请输入摄入量', '0.5')
  await app.type('备注', '拌在饭里')
  await app.tap('保存饮食记录')
  await app.wait(600)

  await app.tap('记录饮食')
  await app.type('请输入摄入量', '30')
  await app.tap('饮水')
  await app.tap('保存饮食记录')
  expect(app.sees('请输入饮水量')).toBe(true)
  await app.type('请输入饮水量', '80')
  await app.tap('保存饮食记录')
  expect(app.requests('POST', '/pets/*/diets').map(({ body }) => body)).toEqual([
    { category: 'supplement', recorded_at: '2026-03-10T10:00:00', brand_id: 301, amount: 0.5, unit: '粒', note: '拌在饭里' },
    { category: 'water', recorded_at: '2026-03-10T10:00:00', amount: 80, unit: 'ml' },
  ])
})

it('imports the plans of the pet that is shown, and never throws typed food away for nothing', async () => {
  const plan = (id: number, title: string, names: string[]) => ({
    id,
    title,
    ingredients: names.map(name => ({ name, amount: 5, unit: 'g' })),
  })
  const big = plan(
    2,
    '满汉全席',
    Array.from({ length: 12 }, (_, dish) => `第 ${dish + 1} 道`),
  )
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/diet' })
  const name = () => (app.find('食材 1名称', 'input') as HTMLInputElement).value
  app.answer('GET /pets/*/meal-plans', () => new Error('offline'))
  await app.tap('自制')
  await app.type('食材 1名称', '虾仁')
  await app.tap('从餐谱导入')
  app.answer('GET /pets/*/meal-plans', () => ({ records: [plan(1, '没有名字', ['', ' ']), big] }))
  await app.tap('餐谱加载失败，点击重试')
  await app.tap('没有名字', '[role="dialog"] button')
  expect([app.sees('该餐谱缺少可用的食材'), name()]).toEqual([true, '虾仁'])
  await app.tap('满汉全席', '[role="dialog"] button')
  expect([app.sees('已导入 10 种食材，超出的 2 种已忽略'), name(), app.seen('食材 10', '食材 11')]).toEqual([
    true,
    '第 1 道',
    { '食材 10': true, '食材 11': false },
  ])

  app.answer('GET /pets/*/meal-plans', (_, own) => own())
  await app.tap('奶茶')
  await app.tap('豆包', '[role="dialog"] button')
  await app.wait(400)
  await app.tap('从餐谱导入')
  expect(app.seen('牛肉胡萝卜饭', '满汉全席')).toEqual({ 牛肉胡萝卜饭: true, 满汉全席: false })
  await app.tap('牛肉胡萝卜饭', '[role="dialog"] button')
  await app.tap('保存饮食记录')
  const [sent] = app.requests('POST', '/pets/*/diets')
  expect(sent?.body).toMatchObject({
    items: [
      { name: '瘦牛肉', amount: 120, unit: 'g', note: '' },
      { name: '米饭', amount: 60, unit: 'g', note: '' },
      { name: '胡萝卜', amount: 30, unit: 'g', note: '切丁煮软' },
      { name: '橄榄油', amount: 2, unit: 'ml', note: '' },
    ],
  })
})

it('shows and deletes the meals of one pet, and adds to them', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/diet-history' })
  await app.tap('奶茶')
  await app.tap('豆包', '[role="dialog"] button')
  await app.wait(400)
  expect(app.seen('麦野 全犬种鸡肉粮', '110g', '1粒', '轻食日记 低脂猫粮')).toEqual({
    '麦野 全犬种鸡肉粮': true,
    '110g': true,
    '1粒': true,
    '轻食日记 低脂猫粮': false,
  })
  await app.tap('营养品')
  expect(app.seen('小步 关节片', '麦野 全犬种鸡肉粮')).toEqual({ '小步 关节片': true, '麦野 全犬种鸡肉粮': false })

  const remove = async (answer: string) => {
    await app.tap('删除2026-03-09 07:45的记录')
    await app.tap(answer, '[role="alertdialog"] button, [role="dialog"] button')
    await app.wait(400)
  }
  await remove('取消')
  expect(app.requests('DELETE')).toEqual([])
  app.answer('DELETE /pets/*/diets/*', () => refusal(500, 'INTERNAL_ERROR'))
  await remove('删除')
  await app.tap('知道了')
  await app.wait(400)
  expect(app.sees('小步 关节片')).toBe(true)
  app.answer('DELETE /pets/*/diets/*', (_, own) => own())
  await remove('删除')
  expect(app.sees('小步 关节片')).toBe(false)
  await app.tap('全部')
  expect(app.seen('麦野 全犬种鸡肉粮', '小步 关节片')).toEqual({ '麦野 全犬种鸡肉粮': true, '小步 关节片': false })

  await app.tap('记录饮食')
  expect(app.seen('豆包', '奶茶')).toEqual({ 豆包: true, 奶茶: false })
})

it('saves the brand that its field shows, and none that was only typed at or cleared', async () => {
  const categories = [{ value: 'wet', label: '湿粮', hasBrand: true, brandCategory: 'staple' }]
  const answers = { 'GET /pets/diets/options': () => ({ categories }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/diet', answers })
  const field = () => app.find('输入品牌名称快速筛选', 'input') as HTMLInputElement
  const enter = async () => {
    field().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    await app.settle()
  }
  await app.type('输入品牌名称快速筛选', '小型犬')
  await enter()
  expect(field().value).toBe('麦野 小型犬粮')
  // Two brands are left of the list.
  await app.type('输入品牌名称快速筛选', '轻食日记')
  await enter()
  await app.tap('收起')
  expect(field().value).toBe('麦野 小型犬粮')
  // The keyboard's key for the next field.
  await app.type('输入品牌名称快速筛选', '轻食日记')
  field().dispatchEvent(new FocusEvent('blur', { relatedTarget: app.find('请输入摄入量', 'input') }))
  await app.wait(100)
  expect(field().value).toBe('麦野 小型犬粮')
  await app.tap('清空')
  await app.tap('收起')
  await app.tap('保存饮食记录')
  expect([app.sees('请选择品牌'), app.requests('POST', '/pets/*/diets').length]).toEqual([true, 0])
})
