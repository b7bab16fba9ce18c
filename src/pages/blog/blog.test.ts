import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('searches what its link names, and opens an article of the own site', async () => {
  const app = await startApp({ open: `/pages/blog/index?keyword=${encodeURIComponent('柯基')}` })
  expect(app.requests('GET', '/blog/posts').map(({ query }) => query)).toEqual([{ page: '1', pageSize: '10', keyword: '柯基' }])
  await app.tap('柯基的背，比你想的更脆弱')
  expect(app.route()).toBe('pages/web/trusted')
})

it('asks once a reader has stopped typing', async () => {
  const app = await startApp({ open: '/pages/blog/index' })
  for (const text of ['兔', '兔子']) await app.type('输入关键词，快速查找知识点', text)
  await app.wait(500)
  expect(app.requests('GET', '/blog/posts').map(({ query }) => query.keyword)).toEqual([undefined, '兔子'])
  expect(app.sees('已经到底啦')).toBe(true)
})

it('asks again for articles that did not come, and opens the one that is tapped', async () => {
  const items = [
    { id: 1, title: '换粮', slug: 'new-food' },
    { id: 2, title: '驱虫', slug: 'worms & fleas' },
  ]
  const app = await startApp({ open: '/pages/blog/index', answers: { 'GET /blog/posts': () => new Error('cut') } })
  app.answer('GET /blog/posts', () => ({ items }))
  await app.tap('重新加载')
  await app.tap('驱虫')
  const { route, query } = app.modules.phone.topPage()!
  expect([route, decodeURIComponent(query.url!)]).toEqual(['pages/web/trusted', expect.stringMatching(/\/blog\/worms%20%26%20fleas$/)])
})
