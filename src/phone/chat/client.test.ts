import { afterEach, beforeEach, expect, it, vi } from 'vitest'

import { connect } from '../../../backend/chat/service'
import { openSession } from '../../../backend/user/sessions'
import { users } from '../../../backend/user/users'
import { socketChat } from './client'
import type { OpenLine } from './connection'
import type { ChatMessage } from './types'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** 林间有只猫 on a phone whose line can go dead without closing. */
async function phoneOfCat() {
  const wire = { dead: false, change: (text: string) => text }
  const openLine: OpenLine = (_, on) => {
    const line = connect({
      send: text => wire.dead || queueMicrotask(() => on.text(wire.change(text))),
      close: () => queueMicrotask(on.close),
    })
    queueMicrotask(() => wire.dead || on.open())
    return { send: text => wire.dead || line.receive(text), close: line.closed }
  }
  const chat = socketChat(openLine, { type: async () => 'wifi', onChange: () => () => {} }, 'pawlyra')
  await chat.start({ toChat: () => {}, login: params => chat.cloud.login(params), logout: async () => {} }, '/api/chat')
  const { token } = openSession(users.find(({ id }) => id === 4)!)
  const login = () => chat.login({ token })
  await login()
  const talk = (await chat.getConversation({ user_id: '5' }))!
  const texts = () => talk.messages.all.map(({ body }) => body)
  const message = (unique_id: string) =>
    ({ unique_id, type: 'text', body: unique_id, conversation_id: talk.id, client_create_time: Date.now(), state: 0 }) as ChatMessage
  return { chat, wire, login, talk, texts, message }
}

async function writeToCat(body: string, from = '5') {
  const { say } = await import('../../../backend/chat/service')
  say(from, '4', { type: 'text', body })
}

it('leaves a line that no longer answers, and fetches over a new one what came meanwhile', async () => {
  const { chat, wire, texts, message } = await phoneOfCat()
  wire.dead = true
  const sent = expect(chat.cloud.send(message('lost'))).rejects.toMatchObject({ errMsg: '服务没有回应，请稍后重试' })
  await writeToCat('are you there?')
  await vi.advanceTimersByTimeAsync(15_000)
  await sent
  wire.dead = false
  await vi.advanceTimersByTimeAsync(20_000)
  expect(texts()).toEqual(['are you there?'])
})

it('finds out by itself that a line leads nowhere, and at once when the phone has slept', async () => {
  const visible = vi.spyOn(document, 'visibilityState', 'get')
  const show = (state: DocumentVisibilityState) => {
    visible.mockReturnValue(state)
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const { wire, texts } = await phoneOfCat()
  wire.dead = true
  await writeToCat('are you awake?')
  await vi.advanceTimersByTimeAsync(45_000)
  wire.dead = false
  await vi.advanceTimersByTimeAsync(1000)
  expect(texts()).toContain('are you awake?')

  show('hidden')
  wire.dead = true
  await writeToCat('good morning')
  vi.setSystemTime(Date.now() + 8 * 3_600_000)
  wire.dead = false
  show('visible')
  await vi.advanceTimersByTimeAsync(1000)
  expect(texts()).toContain('good morning')
})

it('loads the other conversations once the line is back', async () => {
  await writeToCat('from somebody else', '6')
  const { chat, wire } = await phoneOfCat()
  wire.dead = true
  const asked = expect(chat.conversations.loadMore()).rejects.toMatchObject({ errMsg: '服务没有回应，请稍后重试' })
  await vi.advanceTimersByTimeAsync(15_000)
  await asked
  const friends = () => chat.conversations.list.map(({ friend_uid: uid }) => uid)
  expect(friends()).toEqual(['5'])
  wire.dead = false
  await vi.advanceTimersByTimeAsync(20_000)
  expect(friends()).toContain('6')
})

it('misses nothing when it signs in once more', async () => {
  const { wire, login, texts } = await phoneOfCat()
  wire.dead = true
  await writeToCat('written meanwhile')
  wire.dead = false
  await login()
  await vi.advanceTimersByTimeAsync(10)
  expect(texts()).toContain('written meanwhile')
})

it('lets somebody write again with the answer itself, whatever record comes with it', async () => {
  const { wire, talk } = await phoneOfCat()
  wire.change = text => text.replaceAll('"reply_gate_active":false', '"reply_gate_active":true')
  const { say } = await import('../../../backend/chat/service')
  const locked = async (type: string) => {
    say('5', '4', { type, body: type })
    await vi.advanceTimersByTimeAsync(10)
    return talk.reply_gate_active
  }
  for (const type of ['action-card', 'system', 'read_msg', 'revoke_msg']) expect([type, await locked(type)]).toEqual([type, true])
  expect(await locked('text')).toBe(false)
})
