import { expect, it } from 'vitest'

import type { ChatMessage } from '@/phone'

import { startApp } from '../../../test/start-app'
import { resolvePopupContent } from './popups'

it.each<[message: Partial<ChatMessage>, shown: string]>([
  [{ type: 'text', body: ' 你好 ' }, '你好'],
  [{ body: '' }, '推送的话'],
  [{ type: 'Image ', body: { url: 'x' } }, '[图片]'],
  [{ type: 'constructor', body: 'x' }, '[新消息]'],
  [{ type: 'action-card', body: '{"title":" ","desc":"已发货"}' }, '已发货'],
  [{ type: 'action-card', body: 'no card' }, '[新消息]'],
])('puts a message into a few words: %j', (message, shown) => expect(resolvePopupContent(message, { content: '推送的话' })).toBe(shown))

/** The banners on screen from the top. */
const banners = () => [...document.querySelectorAll('.banner--open .banner__message')].map(({ textContent }) => textContent)

/** 艾米's phone, and a way to write to her. */
async function startWriting() {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { say } = await import('../../../backend/chat/service')
  async function write(from: number, body: string) {
    const message = say(String(from), '1', { type: 'text', body })
    await app.settle()
    return message
  }
  return { app, write }
}

it('shows the last three who wrote, each with their latest words, until they are pushed away or time is up', async () => {
  const { app, write } = await startWriting()
  for (const [from, body] of [
    [2, 'a'],
    [5, 'b'],
    [7, 'c'],
    [10, 'd'],
    [5, 'e'],
  ] as const)
    await write(from, body)
  expect(banners()).toEqual(['e', 'd', 'c'])

  await app.swipe('e', 0, -30)
  await app.wait(300)
  expect(banners()).toEqual(['e', 'd', 'c'])
  await app.swipe('e', 0, -31)
  await write(5, 'f')
  await app.wait(400)
  expect(banners()).toEqual(['f', 'd', 'c'])
  expect(app.find('f', '.banner').style.getPropertyValue('--pushed')).toBe('0px')
  await app.wait(4200)
  expect(banners()).toEqual([])
})

it('opens the talk of the banner that was tapped, and leaves none for the next user', async () => {
  const { app, write } = await startWriting()
  const { conversation_id } = await write(2, 'a')
  await write(5, 'b')
  await app.tap('a', '.banner__card')
  expect(app.modules.phone.topPage()).toMatchObject({ route: 'pages/im/chat', query: { conversation_id } })
  await app.back()
  await write(7, 'c')
  expect(banners()).toContain('c')
  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  await app.settle()
  expect(banners()).toEqual([])
})

it('keeps quiet about own messages, muted talks, what was seen before and what came while nobody looked', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { newMessageFilter } = await import('./popups')
  const filter = newMessageFilter()
  filter.appShown()
  const message = (more: object = {}) =>
    ({ _id: 'x', type: 'text', from_uid: '2', conversation_id: 'talk-1-2', create_time: Date.now(), ...more }) as ChatMessage
  expect(filter.shouldHandleRealtimeMessage(message())).toBe(true)
  const quiet = [
    { from_uid: 1 },
    { conversation_id: '' },
    { conversation_id: 'talk-1-8' },
    { type: 'read_msg' },
    { create_time: (Date.now() - 6000) / 1000 },
  ]
  for (const more of quiet) expect([more, filter.shouldHandleRealtimeMessage(message(more))]).toEqual([more, false])
  expect(filter.shouldHandleRealtimeMessage(message(), { type: 'click' })).toBe(false)
  filter.appHidden()
  expect(filter.shouldHandleRealtimeMessage(message())).toBe(false)

  const seen = () => filter.markOnlineMsgSeen(message())
  expect([seen(), seen()]).toEqual([true, false])
  for (let id = 0; id < 300; id += 1) filter.markOnlineMsgSeen(message({ _id: id }))
  expect([seen(), app.route()]).toEqual([true, 'pages/setting/block-list'])
})

it('leaves to the phone what comes while nobody looks, and what is no message', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { announceNewMessages } = await import('./popups')
  let accept!: (notification: { payload?: unknown }) => boolean
  app.phone.runtime!.filterNotifications = given => (accept = given)
  announceNewMessages()
  const { raiseVisibility } = await import('@/phone/browser/lifecycle')
  const isShown = () =>
    [{ type: 'chat-message', data: { create_time: Date.now() } }, { type: 'reminder' }].map(payload => accept({ payload }))
  expect(isShown()).toEqual([false, true])
  raiseVisibility(false)
  expect(isShown()).toEqual([true, true])
})
