import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('lets go of what is no longer liked, and still reaches the last one', async () => {
  let liked = Array.from({ length: 12 }, (_, index) => ({
    id: index + 1,
    content: `第 ${index + 1} 条。`,
    viewer_reaction: 'up',
    like_count: 1,
  }))
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/community/liked-posts',
    answers: {
      'GET /community/liked-posts': ({ query }) => {
        const start = (Number(query.page) - 1) * 10
        return { posts: liked.slice(start, start + 10), pagination: { page: Number(query.page), total: liked.length } }
      },
      'POST /community/posts/*/like': ({ path }) => {
        liked = liked.filter(({ id }) => !path.includes(`/${id}/`))
        return { viewer_reaction: 'none', like_count: 0 }
      },
    },
  })
  document.querySelector<HTMLElement>('[aria-label="喜欢"]')!.click()
  await app.settle()
  expect(app.seen('第 1 条', '已移出喜欢列表')).toEqual({ '第 1 条': false, 已移出喜欢列表: true })
  await app.tap('加载更多喜欢的分享')
  await app.tap('加载更多喜欢的分享')
  expect(app.seen('第 11 条', '第 12 条', '喜欢的分享都在这里了')).toEqual({
    '第 11 条': true,
    '第 12 条': true,
    喜欢的分享都在这里了: true,
  })
})
