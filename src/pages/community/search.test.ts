import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const FIELD = '搜索养宠经验、求助、话题或作者'
const searches = (app: Awaited<ReturnType<typeof startApp>>) => app.requests('GET', '/community/posts').map(({ query }) => query.keyword)

it('searches once the typing pauses, and remembers only what was asked for', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/search' })
  await app.type(FIELD, '猫')
  await app.wait(300)
  await app.type(FIELD, '猫咪')
  await app.wait(400)
  expect([searches(app), document.querySelectorAll('article').length > 0]).toEqual([['猫咪'], true])
  await app.tap('取消')
  expect(app.seen('热门搜索', '搜索记录')).toEqual({ 热门搜索: true, 搜索记录: false })

  await app.tap('今日份治愈')
  await app.tap('取消')
  expect(app.sees('搜索记录')).toBe(true)
  await app.tap('清空')
  expect(app.sees('搜索记录')).toBe(false)
})

it('drops the answer of a search that was left', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/search?keyword=%E7%8C%AB' })
  let answer!: (value: unknown) => void
  app.answer('GET /community/posts', () => new Promise(resolve => (answer = resolve)))
  await app.type(FIELD, '狗')
  await app.wait(400)
  expect(app.sees('正在搜索「狗」的相关内容…')).toBe(true)
  await app.tap('取消')
  answer(refusal(500, 'NO', ''))
  await app.settle()
  expect(app.seen('热门搜索', '搜索失败，请稍后重试')).toEqual({ 热门搜索: true, '搜索失败，请稍后重试': false })
})

it('offers other words when nothing was found', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/search?keyword=%E7%8C%AB%E5%92%AAxyz' })
  expect(app.seen('暂时没有找到相关内容', '换个词继续搜', '也可以看看热门搜索')).toEqual({
    暂时没有找到相关内容: true,
    换个词继续搜: true,
    也可以看看热门搜索: true,
  })
})
