import { expect, it } from 'vitest'

import { startApp } from '../../../../test/start-app'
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
