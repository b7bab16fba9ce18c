import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

const SHARED = 'pages/login/index'
const link = () => ({ appPath: `${SHARED}?from=share` })
const start = (answer: () => unknown = link) =>
  startApp({ launch: 'share_code=Xy_9ab', answers: { 'GET /share-links/Xy_9ab': answer, 'GET /share-links/other1': link } })

const comeToFront = () => document.dispatchEvent(new Event('visibilitychange'))
const reopen = (url: string) => dispatchEvent(new CustomEvent('phone:reopen', { detail: url }))

it('opens a shared page above home, once for each launch', async () => {
  const app = await start()
  await app.wait(300)
  expect(app.route()).toBe(SHARED)
  await app.back()
  expect(app.route()).toBe('pages/index/index')

  comeToFront()
  await app.wait(2000)
  expect(app.route()).toBe('pages/index/index')
  expect(app.requests('GET', '/share-links/Xy_9ab')).toHaveLength(1)
  expect(app.requests('GET', '/share-links/Xy_9ab')[0]?.header.has('authorization')).toBe(false)
})

it('follows a link that opens the running app again, but not its echo', async () => {
  const app = await start()
  await app.wait(2000)
  await app.back()
  reopen('https://www.pawlyra.example/u/Xy_9ab')
  comeToFront()
  await app.wait(300)
  reopen('https://www.pawlyra.example/u/Xy_9ab')
  await app.wait(300)
  expect(app.requests('GET', '/share-links/Xy_9ab')).toHaveLength(2)
  expect(app.modules.phone.openPages().map(({ route }) => route)).toEqual(['pages/index/index', SHARED])

  reopen('pawlyra://open?code=other1')
  await app.wait(300)
  expect(app.modules.phone.openPages().map(({ route }) => route)).toEqual(['pages/index/index', SHARED])
  expect(app.requests('GET', '/share-links/other1')).toHaveLength(1)
})

it('says nothing of a link that leads nowhere, and tries it again later', async () => {
  const app = await start(() => new Error('offline'))
  await app.wait(300)
  expect(app.route()).toBe('pages/index/index')
  app.answer('GET /share-links/Xy_9ab', link)
  comeToFront()
  await app.wait(300)
  expect(app.route()).toBe(SHARED)
})
