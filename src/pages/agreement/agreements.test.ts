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
