import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

const never = () => new Promise(() => {})
const lost = () => new Error('offline')

it('waits eight seconds for the backend, offers to try again, then says that there is no network', async () => {
  const app = await startApp({ answers: { 'GET /app/loading': never } })
  await app.wait(7900)
  expect(app.sees('点击刷新')).toBe(false)
  await app.wait(100)
  await app.tap('点击刷新')
  expect(app.sees('点击刷新')).toBe(false)
  await app.wait(8000)
  expect(app.sees('请检查系统网络设置后重试')).toBe(true)
})

it('goes home on a late answer, but only on the newest one', async () => {
  const answers: ((data: object) => void)[] = []
  const app = await startApp({ answers: { 'GET /app/loading': () => new Promise(resolve => answers.push(resolve)) } })
  await app.wait(8000)
  await app.tap('点击刷新')
  answers[0]!({})
  await app.settle()
  expect(app.route()).toBe('pages/launch/index')
  await app.wait(8000)
  answers[1]!({})
  await app.settle()
  expect(app.route()).toBe('pages/index/index')
})

it('tries again when the user comes back from the system settings', async () => {
  const app = await startApp({ answers: { 'GET /app/loading': lost } })
  await app.tap('点击刷新')
  await app.tap('去设置')
  const before = app.requests('GET', '/app/loading').length
  await app.tap('返回应用')
  expect(app.requests('GET', '/app/loading')).toHaveLength(before + 1)
  expect(app.sees('网络不可用')).toBe(true)

  app.answer('GET /app/loading', () => undefined)
  await app.tap('重新加载')
  expect(app.route()).toBe('pages/index/index')
})

it('says where to look when there are no settings to open', async () => {
  const app = await startApp({ phone: 'web', answers: { 'GET /app/loading': lost } })
  await app.tap('点击刷新')
  await app.tap('去设置')
  expect(app.sees('请前往系统设置检查网络')).toBe(true)
})

it('checks the signed-in user in', async () => {
  const app = await startApp({ signedIn: '艾米' })
  expect(app.requests('GET', '/app/loading').map(({ query }) => query.include)).toEqual([undefined, 'checkin'])
})
