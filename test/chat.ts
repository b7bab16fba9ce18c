import { vi } from 'vitest'

import type { startApp } from './start-app'

type App = Awaited<ReturnType<typeof startApp>>

export const LONG_AGO = '/pages/im/chat?user_id='

/** Somebody writes to 艾米 from another phone. */
export async function write(from: number, body: unknown, type = 'text') {
  const { say } = await import('../backend/chat/service')
  say(String(from), '1', { type, body })
}

export function goOffline(offline: boolean) {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(!offline)
  dispatchEvent(new Event(offline ? 'offline' : 'online'))
}

export async function send(app: App, text: string) {
  await app.type('发消息…', text)
  app.find('发消息…', 'textarea').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))
  await app.settle()
}

/** Signs out, and this user in, on the page that is open. */
export async function signInAgain(app: App, name: string, between = () => {}) {
  const { applyLoginSession, clearSession } = await import('@/utils/api/session')
  const { openSession } = await import('../backend/user/sessions')
  const { users } = await import('../backend/user/users')
  const { ownRecord } = await import('../backend/user/records')
  const user = users.find(({ nickname }) => nickname === name)!
  await clearSession()
  await app.settle()
  between()
  await applyLoginSession(openSession(user, app.phone.device.device?.().deviceId), { userInfo: ownRecord(user) })
  await app.wait(1000)
}

/** In so many bubbles stand just these words. */
export const count = (words: string) => [...document.querySelectorAll('.bubble')].filter(bubble => bubble.textContent === words).length
