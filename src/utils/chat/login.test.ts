import { expect, it } from 'vitest'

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
