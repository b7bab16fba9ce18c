import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('tells of a failed load only whoever waits for it', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/agreement/index' })
  const fails = () => app.answer('GET /agreements/my/instances', () => new Error('offline'))
  const told = () => app.seen('加载承诺书失败', '网络错误')
  fails()
  await app.go('/pages/setting/index')
  await app.back()
  expect(told()).toEqual({ 加载承诺书失败: false, 网络错误: true })
  await app.wait(5000)
  await app.tap('已签署')
  expect(told()).toMatchObject({ 加载承诺书失败: true })
})

it('shows an agreement whose signers are no list', async () => {
  const instance = { id: 1, status: 'signing', signers: {}, currentSigner: { id: 1, status: 'completed' } }
  const answers = { 'GET /agreements/instances/1': () => ({ instance }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/agreement/detail?id=1', answers })
  expect(app.sees('等待对方签署')).toBe(true)
})

it('looks as often as it is asked whether a letter is ready, also after a look that failed', async () => {
  const instance = { id: 1, status: 'completed', artifactStatus: 'generating' }
  const answers = { 'GET /agreements/instances/1': () => ({ instance }) }
  const app = await startApp({ signedIn: '艾米', open: '/pages/agreement/detail?id=1', answers })
  app.answer('GET /agreements/instances/1', () => new Error('offline'))
  await app.tap('刷新状态')
  expect(app.sees('承诺书正在生成中')).toBe(true)
  app.answer('GET /agreements/instances/1', () => ({ instance: { ...instance, artifactStatus: 'ready', pageImages: ['/1.png'] } }))
  await app.tap('刷新状态')
  expect(app.sees('承诺书已归档完成')).toBe(true)
})

it('opens an agreement where it is signed while it is the viewer’s turn, and saves every page of a finished one', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/agreement/index' })
  const opened = () => [app.route(), decodeURIComponent(app.modules.phone.topPage()!.query.url ?? '')]
  await app.tap('待我签')
  const listed = app.requests('GET', '/agreements/my/instances').at(-1)
  expect(listed?.query.state).toBe('pending_me')
  await app.tap('继续签署')
  const [route, url] = opened()
  expect(route).toBe('pages/web/trusted')
  const id = new URL(url!).searchParams.get('instanceId')
  await app.back()
  await app.go(`/pages/agreement/detail?id=${id}`)
  await app.tap('继续签署')
  expect(opened()).toEqual([route, url])

  await app.back()
  await app.back()
  await app.tap('已签署')
  await app.tap('查看承诺书')
  expect(app.route()).toBe('pages/agreement/detail')
  app.phone.download = async () => Promise.reject(new Error('offline'))
  await app.tap('保存到相册')
  expect(app.seen('offline', '已保存')).toEqual({ offline: true, 已保存: false })
  const saved: string[] = []
  app.phone.download = async ({ url: address }) => ({ statusCode: 200, tempFilePath: address })
  app.phone.images.saveToAlbum = async ({ filePath }) => void saved.push(filePath)
  await app.tap('保存到相册')
  expect([new Set(saved).size, app.sees('已保存 2 张图片')]).toEqual([2, true])
})
