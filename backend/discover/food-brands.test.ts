import { expect, it } from 'vitest'

import { call } from '../../test/backend'

it('keeps the answers and likes of others when a rating changes', async () => {
  const path = '/pet-food-brands/4/comments'
  const rate = (content: string) => call('老陈', 'POST', path, { rating: 4, content })
  const own = async () =>
    (await call<{ comments: Record<string, unknown>[] }>('艾米', 'GET', path)).data.comments.find(({ user_id }) => user_id === 2)!
  const { id } = await own()
  await call('艾米', 'POST', path, { content: '豆包也是', parent_id: id })
  await call('艾米', 'POST', `/pet-food-brand-comments/${id}/like`)
  await rate('吃了两袋，想法变了')
  expect(await own()).toMatchObject({ content: '吃了两袋，想法变了', rating: 4, like_count: 1, reply_count: 1 })
})
