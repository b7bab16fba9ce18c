import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

/** Twelve liked posts; a page holds ten. */
async function open() {
  const taken = new Set<number>()
  const posts = Array.from({ length: 12 }, (_, index) => ({ id: index + 1, content: `第 ${index + 1} 条。`, like_count: 1 }))
  const post = (id: number) => ({ ...posts[id - 1]!, viewer_reaction: taken.has(id) ? 'none' : 'up' })
  const idOf = (path: string) => Number(path.split('/')[3])
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/community/liked-posts',
    answers: {
      'GET /community/liked-posts': ({ query }) => {
        const liked = posts.filter(({ id }) => !taken.has(id)).map(({ id }) => post(id))
        const start = (Number(query.page) - 1) * 10
        return { posts: liked.slice(start, start + 10), pagination: { page: Number(query.page), total: liked.length } }
      },
      'GET /community/posts/*': ({ path }) => ({ post: post(idOf(path)) }),
      'POST /community/posts/*/like': ({ path, body }) => {
        const { reaction } = body as { reaction: string }
        if (reaction === 'up') taken.delete(idOf(path))
        else taken.add(idOf(path))
        return { viewer_reaction: reaction, like_count: 0 }
      },
    },
  })
  const shown = () =>
    [...document.querySelectorAll('.page:not([inert]) article')].map(card => Number(/\d+/.exec(card.textContent ?? '')?.[0]))
  return { ...app, shown }
}

it('lets go of what is no longer liked, and still reaches the last one', async () => {
  const app = await open()
  document.querySelector<HTMLElement>('[aria-label="喜欢"]')!.click()
  await app.settle()
  expect(app.seen('第 1 条', '已移出喜欢列表')).toEqual({ '第 1 条': false, 已移出喜欢列表: true })
  await app.tap('加载更多喜欢的分享')
  await app.tap('加载更多喜欢的分享')
  expect([app.shown(), app.sees('喜欢的分享都在这里了')]).toEqual([[2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12], true])
})

it('goes with a like that is taken back and given again on the page of its post', async () => {
  const app = await open()
  await app.go('/pages/community/detail?id=3')
  await app.tap('喜欢')
  await app.back()
  await app.tap('加载更多喜欢的分享')
  await app.tap('加载更多喜欢的分享')
  expect(app.shown()).toEqual([1, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12])
  await app.go('/pages/community/detail?id=3')
  await app.tap('喜欢')
  await app.back()
  expect(app.shown()).toContain(3)
})

it('shows nothing of who has signed out', async () => {
  const app = await open()
  const { useAuthStore } = await import('@/stores/auth')
  useAuthStore().logout()
  await app.settle()
  expect([app.shown(), app.requests('GET', '/community/liked-posts').length]).toEqual([[], 1])
})
