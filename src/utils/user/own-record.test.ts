/*
 * Holds back the answer to a read of the user record, changes the nickname meanwhile, and checks
 * that the new name survives.
 */
import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('keeps what its user has changed while the record was on its way', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  const { refreshUserInfo } = await import('./own-record')
  const { apiClient } = await import('@/utils/api/client')
  const store = (await import('@/stores/auth')).useAuthStore()
  const before = app.hold('GET /user/info')
  const reading = refreshUserInfo()
  await before.arrived
  await apiClient.put('/user/info', { nickname: '艾米莉' })
  // This changes the store during the read, which makes refreshUserInfo discard its first answer
  // and read again.
  store.updateUserInfo({ nickname: '艾米莉' })
  app.answer('GET /user/info', (_, own) => own())
  before.release()
  await reading
  expect(store.userInfo?.nickname).toBe('艾米莉')
})
