import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

const KEY = 'pet_app_privacy_consent_v1'

it('asks until the user agrees, and never again', async () => {
  const app = await startApp({ open: '/pages/privacy/consent' })
  for (let time = 0; time < 2; time += 1) {
    await app.tap('不同意')
    await app.wait(1000)
    await app.tap('重新查看')
    await app.wait(1000)
  }
  await app.tap('同意', 'button')
  await app.wait(1000)
  expect(app.phone.storage.get(KEY)).toMatchObject({ accepted: true, from: 'manual-popup', timestamp: expect.any(Number) })
  await app.wait(1000)
  expect(app.route()).toBe('pages/index/index')
  await app.modules.phone.navigateTo('/pages/privacy/consent')
  await app.settle()
  expect({ route: app.route(), 服务协议和隐私政策: app.sees('服务协议和隐私政策') }).toEqual({
    route: 'pages/index/index',
    服务协议和隐私政策: false,
  })
})
