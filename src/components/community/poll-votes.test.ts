import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('shows how a poll stands in which another phone has voted', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/community/detail?id=598' })
  const { call } = await import('../../../test/backend')
  await call('艾米', 'POST', '/community/posts/598/poll/vote', { option_id: 5981 })
  await app.tap('自己的窝')
  expect(app.seen('你已经投过票了', '我的枕头上39%')).toEqual({ 你已经投过票了: true, '我的枕头上39%': true })
})
