import { expect, it, vi } from 'vitest'

import { startApp } from '../../../test/start-app'

/** What the app tells of its sign-ins to the chat from now on. */
async function hear() {
  const { bus } = await import('@/phone')
  const heard: unknown[] = []
  bus.on('im:session-ready', source => heard.push(source))
  bus.on('im:session-failed', payload => heard.push((payload as { error: Error }).error.message))
  return { bus, heard }
}

it('signs in to the chat once for all who ask, and anew after a sign-out', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { bus, heard } = await hear()
  expect(app.phone.chat.currentUser).toEqual({ _id: '1' })
  bus.emit('im:login-required', 'a-page')
  await app.settle()
  expect(heard).toEqual(['a-page'])

  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  bus.emit('im:login-required')
  await app.settle()
  expect(heard).toEqual(['a-page', 'missing auth token'])
  expect(app.phone.chat.hasValidSession).toBe(false)
})

it('drops a sign-in whose user has left meanwhile', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { loginChatIfReady, logoutChat } = await import('./login')
  await logoutChat('test')
  const { heard } = await hear()
  const late = loginChatIfReady('late')
  await logoutChat('test')
  await app.settle()
  expect([await late, heard]).toEqual([false, []])
  expect(await loginChatIfReady('next')).toBe(true)
  expect(heard).toEqual(['next'])
})

it('keeps what the service said of a refused sign-in out of the log', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { loginChatIfReady, logoutChat } = await import('./login')
  await logoutChat('test')
  const reply = { errCode: 'REFUSED', errMsg: '稍后再试', newToken: { token: 'secret', tokenExpired: 0 } }
  app.phone.chat.cloud.login = async () => reply
  const { bus } = await import('@/phone')
  const failed = new Promise(resolve => bus.on('im:session-failed', resolve))
  const warn = vi.spyOn(console, 'warn')
  expect(await loginChatIfReady('test')).toBe(false)
  expect(await failed).toMatchObject({ error: { code: 'REFUSED', data: reply } })
  const { inspect } = await import('node:util')
  const logged = warn.mock.calls.map(call => inspect(call, { depth: 9 })).join()
  expect([logged.includes('稍后再试'), logged.includes('secret')]).toEqual([true, false])
})

it('registers the phone for push messages as soon as it has an id, and anew after a sign-out', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { pushClientsOf } = await import('../../../backend/user/sessions')
  const { clearSession } = await import('@/utils/api/session')
  const { raiseVisibility } = await import('@/phone/browser/lifecycle')
  const comeBack = async () => {
    raiseVisibility(true)
    await app.settle()
  }
  expect(pushClientsOf(1)).toHaveLength(1)
  let id = ''
  app.phone.runtime!.pushClientId = async () => id
  await clearSession()
  await app.signInAnew('13800000002')
  expect(pushClientsOf(2)).toEqual([])
  id = 'push-late'
  await comeBack()
  await comeBack()
  expect(pushClientsOf(2)).toEqual(['push-late'])
  await app.signInAnew('13800000001')
  expect(pushClientsOf(1)).toContain('push-late')
})
