import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'
import { asPreferences, modeFor, normalizeDisplayMode, readChoice, type Choice, type DisplayMode } from './choice'

const chosen = (full: number, compact: number): Choice =>
  new Map(Array.from({ length: full + compact }, (_, index): [number, DisplayMode] => [index + 1, index < full ? 'full' : 'compact']))

it('lets a feature join in the way that has room', () => {
  const likesFull = { id: 99, metadata: { quick_action_default_display_mode: 'FULL-width' } }
  expect([modeFor(likesFull, chosen(3, 8)), modeFor(likesFull, chosen(4, 7)), modeFor({ id: 99 }, chosen(3, 8))]).toEqual([
    'full',
    'compact',
    'full',
  ])
  expect(['full_width', 'single', 'half', null].map(normalizeDisplayMode)).toEqual(['full', 'full', 'compact', 'compact'])
})

it('keeps of a stored choice what is offered, and saves it in the order of the page', () => {
  const sections = [{ items: [{ id: 2 }, { id: 1 }] }]
  const choice = readChoice([{ feature_item_id: 1, display_mode: 'full' }, { featureItemId: '2' }, { id: 3 }, { id: -1 }], sections)
  expect(asPreferences(choice, sections)).toEqual([
    { feature_item_id: 2, display_mode: 'compact' },
    { feature_item_id: 1, display_mode: 'full' },
  ])
})

it('puts chosen features into the quick sheet, and takes them back', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/feature/index?mode=quick-action-config' })
  await app.tap('健康记录体重、饮食、疫苗和账单')
  await app.tap('并排排列')
  await app.tap('保存配置')
  expect(app.requests('PUT', '/quick-actions/preferences')[0]?.body).toEqual({ items: [{ feature_item_id: 102, display_mode: 'compact' }] })
  await app.wait(400)
  expect(app.route()).toBe('pages/index/index')

  await app.go('/pages/feature/index?mode=quick-action-config')
  await app.tap('恢复默认')
  await app.tap('恢复系统推荐')
  await app.wait(400)
  expect(app.seen('已恢复默认', '未设置时使用系统推荐')).toEqual({ 已恢复默认: true, 未设置时使用系统推荐: true })
})

it('knows a feature by its number, also where that comes as a text', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/feature/index?mode=quick-action-config',
    answers: {
      'GET /features': () => ({ sections: [{ items: [{ id: '7', name: '相册' }, { id: '8', name: '日历' }, { name: '没有编号' }] }] }),
      'GET /quick-actions/preferences': () => ({ items: [{ feature_item_id: 7, display_mode: 'full' }, {}], has_preferences: true }),
    },
  })
  expect(app.sees('已选 1 个')).toBe(true)
  await app.tap('没有编号')
  await app.tap('日历')
  await app.tap('保存配置')
  expect(app.requests('PUT')[0]?.body).toEqual({
    items: [
      { feature_item_id: 7, display_mode: 'full' },
      { feature_item_id: 8, display_mode: 'compact' },
    ],
  })
})

it('leads from a closed feature to another place', async () => {
  const app = await startApp({ open: '/pages/feature/unavailable?featureName=%E5%95%86%E5%9F%8E&targetValue=%2Fpages%2Fadoption%2Findex' })
  expect(app.sees('商城正在逐步开放中')).toBe(true)
  await app.tap('继续前往')
  expect(app.route()).toBe('pages/adoption/index')
})

it('opens a feature, offers none that is closed here, and asks again for what did not come', async () => {
  const items = [
    { id: 1, name: '商城', target_value: '/pages/mall/index', region_access_open: false },
    { id: 2, name: '领养', target_value: '/pages/adoption/index' },
    { id: 3, name: '知识', target_value: '/pages/blog/index' },
  ]
  const app = await startApp({ open: '/pages/feature/index', answers: { 'GET /features': () => new Error('cut') } })
  app.answer('GET /features', () => ({ sections: [{ name: '常用', items }] }))
  await app.tap('重新加载')
  expect(app.seen('商城', '领养')).toEqual({ 商城: false, 领养: true })
  await app.tap('知识')
  expect(app.route()).toBe('pages/blog/index')
})

it('takes no more features than the quick sheet holds, and none that cannot lie there', async () => {
  const items = Array.from({ length: 14 }, (_, index) => ({
    id: index + 1,
    name: `功能${index + 1}。`,
    quick_action_supported: index < 13,
  }))
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/feature/index?mode=quick-action-config',
    answers: {
      'GET /features': () => ({ sections: [{ items }] }),
      'GET /quick-actions/preferences': () => ({ items: asPreferences(chosen(4, 8), [{ items }]), has_preferences: true }),
    },
  })
  await app.tap('功能13。')
  expect(app.sees('已选 12 个')).toBe(true)
  await app.tap('功能12。')
  await app.tap('功能14。')
  expect(app.sees('已选 11 个')).toBe(true)
  await app.tap('独占一行')
  expect(app.sees('独占一行最多支持 4 个')).toBe(true)
  await app.tap('保存配置')
  expect(app.requests('PUT')[0]?.body).toEqual({ items: asPreferences(chosen(4, 7), [{ items }]) })
})

it('shows a new choice in the quick sheet at once, and what the platform recommends once it is taken back', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/index/index' })
  const offered = async () => {
    await app.tap('快速')
    const recommended = app.sees('定餐谱')
    await app.tap('配置快捷功能')
    await app.wait(400)
    return recommended
  }
  const before = await offered()
  await app.tap('健康记录体重、饮食、疫苗和账单')
  await app.tap('保存配置')
  await app.wait(400)
  const after = await offered()
  await app.tap('恢复默认')
  await app.tap('恢复系统推荐')
  await app.wait(400)
  await app.back()
  expect([before, after, await offered()]).toEqual([true, false, true])
})

it('shows the shortcuts of whoever is there, also when those of the user before come late', async () => {
  let deliver = () => {}
  const late = new Promise<void>(resolve => (deliver = resolve))
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/index/index',
    answers: {
      'GET /quick-actions': async ({ header }, own) => {
        if (!header.has('authorization')) return own()
        await late
        return { actions: [{ title: '豆包的相册' }] }
      },
    },
  })
  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  await app.tap('快速')
  deliver()
  await app.settle()
  expect(app.seen('豆包的相册', '定餐谱')).toEqual({ 豆包的相册: false, 定餐谱: true })
})

it('leads back from a closed feature that names no other place', async () => {
  const app = await startApp({ open: '/pages/blog/index' })
  await app.go('/pages/feature/unavailable')
  await app.tap('返回上一页')
  expect(app.route()).toBe('pages/blog/index')
})

it('lets a guest choose no features that nobody would keep', async () => {
  const app = await startApp({ open: '/pages/feature/index?mode=quick-action-config' })
  expect([app.route(), app.requests('GET', '/quick-actions/preferences')]).toEqual(['pages/login/index', []])
})
