import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

const ASSIGN = 'POST /customer-service/assign'

it('brings the user to whoever of the staff is free, and says when nobody is', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index', answers: { [ASSIGN]: () => ({}) } })
  await app.tap('在线客服')
  expect([app.route(), app.sees('暂无可用客服')]).toEqual(['pages/about/index', true])
  app.answer(ASSIGN, () => new Error('cut'))
  await app.tap('在线客服')
  expect([app.route(), app.sees('接入客服失败')]).toEqual(['pages/about/index', true])
  app.answer(ASSIGN, (_, own) => own())
  await app.tap('在线客服')
  expect([app.route(), app.sees('客服小爪')]).toEqual(['pages/im/chat', true])
})

it('leads a guest who wants help to the sign-in', async () => {
  const app = await startApp({ open: '/pages/about/index' })
  await app.tap('在线客服')
  await app.tap('去登录')
  await app.wait(400)
  expect([app.route(), app.requests('POST', '/customer-service/assign')]).toEqual(['pages/login/index', []])
})
