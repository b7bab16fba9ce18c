import { expect, it, vi } from 'vitest'

import { LONG_AGO, count, goOffline, send, signInAgain, write } from '../../../test/chat'
import { startApp } from '../../../test/start-app'

it('fetches what came while the connection was cut', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}2` })
  goOffline(true)
  await write(2, '我到南门了')
  await app.settle()
  expect(app.sees('我到南门了')).toBe(false)
  goOffline(false)
  await app.wait(100)
  expect(count('我到南门了')).toBe(1)
})

it('opens a known conversation without a connection, and loads what was said once it is back', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  await app.tap('稍后')
  await app.wait(400)
  goOffline(true)
  await app.tap('阿泽医生')
  await app.settle()
  await send(app, '买到药了')
  expect(app.seen('阿泽医生', '买到药了', '发送失败 · 点击重试')).toEqual({ 阿泽医生: true, 买到药了: true, '发送失败 · 点击重试': true })

  goOffline(false)
  await app.wait(100)
  expect(app.sees('按体重选，别买大一号的。')).toBe(true)
  expect(app.text().indexOf('按体重选')).toBeLessThan(app.text().indexOf('买到药了'))
})

it('closes the emoji before the page when the user goes back', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}2` })
  await app.tap('表情')
  expect(app.find('键盘')).toBeTruthy()
  dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  await app.settle()
  expect(app.find('表情')).toBeTruthy()
})

it('says that it failed, and loads what is missing on a tap', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  goOffline(true)
  await app.go(`${LONG_AGO}2`)
  await app.wait(16_000)
  expect(app.seen('暂无消息', '重新加载')).toEqual({ 暂无消息: false, 重新加载: true })
  goOffline(false)
  await app.tap('重新加载')
  await app.wait(100)
  expect(app.sees('周六老时间，公园南门？')).toBe(true)
})

it.each([
  [`${LONG_AGO}7`, () => write(7, '豆包好些了吗？')],
  ['/pages/im/interaction', () => write(90002, { category: 'community-interaction' }, 'action-card')],
])('fills %s again when its user signs out and in, and goes on with what comes', async (open, hear) => {
  const app = await startApp({ signedIn: '艾米', open })
  const shown = () => document.querySelectorAll('.bubble, .notice').length
  const before = shown()
  expect(before).toBeGreaterThan(0)
  await signInAgain(app, '艾米', () => expect([shown(), app.sees('阿泽医生')]).toEqual([0, false]))
  expect(shown()).toBe(before)
  await hear()
  await app.settle()
  expect(shown()).toBe(before + 1)
})

it('slides away with its messages, and leaves all of them to the same chat below', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}2` })
  await app.go(`${LONG_AGO}2`)
  let end = () => {}
  const finished = new Promise<void>(resolve => (end = resolve))
  Object.assign(document.querySelector('.page:not([inert])')!, { animate: () => ({ finished }) })
  vi.spyOn(window, 'matchMedia').mockReturnValueOnce({ matches: false } as MediaQueryList)
  const shown = () => [...document.querySelectorAll('.page')].map(page => page.querySelectorAll('.bubble').length)
  const before = shown()
  await app.back()
  expect(shown()).toEqual(before)
  end()
  await app.go('/pages/setting/block-list')
  expect(shown()).toEqual([before[0], 0])
})

it('follows the talk while its rows find their height, until its reader scrolls up', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}2` })
  const page = document.querySelector('.page:not([inert]) .page__scroller')!
  Object.defineProperty(page, 'clientHeight', { value: 667 })
  async function hear(scrollTop: number, scrollHeight: number) {
    Object.defineProperty(page, 'scrollHeight', { configurable: true, value: scrollHeight })
    page.scrollTop = scrollTop
    page.dispatchEvent(new Event('scroll'))
    await write(2, '我到南门了')
    await app.wait(200)
    return page.scrollTop
  }
  expect([await hear(115, 782), await hear(93, 917), await hear(0, 917)]).toEqual([782, 917, 0])
})

it('tells of a new message on any page, once, and leads to it', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  await write(7, '豆包好些了吗？')
  await app.settle()
  expect(app.sees('豆包好些了吗？')).toBe(true)
  await app.tap('豆包好些了吗？')
  expect(app.route()).toBe('pages/im/chat')
  await write(2, '在聊天里没有横幅')
  await app.settle()
  expect(app.sees('在聊天里没有横幅')).toBe(false)
  await app.back()
  await write(7, '记得复查')
  await app.settle()
  expect(app.sees('记得复查')).toBe(true)
})

it('lets go of the conversation with the sign-out, and keeps the list to whoever is signed in', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  expect(app.sees('老陈')).toBe(true)
  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  await app.settle()
  expect(app.seen('老陈', '登录后查看消息')).toEqual({ 老陈: false, 登录后查看消息: true })
  expect(app.phone.chat.conversations.list).toEqual([])
})

it('gives the emoji the place of the keyboard, and back, without a jump', async () => {
  const app = await startApp({ phone: 'ios', signedIn: '艾米', open: '/pages/setting/block-list' })
  const listeners = new Set<(height: number) => void>()
  const listen = (listener: (height: number) => void) => {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }
  Object.assign(app.phone.keyboard, { onHeight: listen, onCovered: listen })
  async function raise(height: number) {
    for (const listener of listeners) listener(height)
    await app.settle()
  }
  const lifted = () => {
    const bar = app.find('发消息…', 'textarea').closest<HTMLElement>('.bar')!
    return Number.parseFloat(bar.style.bottom) + Number.parseFloat(bar.querySelector<HTMLElement>('.panel')?.style.height ?? '0')
  }
  await app.go(`${LONG_AGO}7`)
  const seen = [lifted()]
  app.find('发消息…', 'textarea').focus()
  // Some keyboards tell of every step on their way down.
  const steps = [() => raise(380), () => app.tap('表情'), () => raise(150), () => raise(0), () => app.tap('键盘'), () => raise(380)]
  for (const step of steps) {
    await step()
    seen.push(lifted())
  }
  expect(seen).toEqual([0, 346, 346, 346, 346, 346, 346])
})

it('calls a day "today" only as long as it lasts', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7`, now: '2026-03-10T23:50:00' })
  await send(app, '晚安')
  expect(app.seen('今天 23:50')).toEqual({ '今天 23:50': true })
  await app.wait(15 * 60_000)
  expect(app.seen('今天 23:50', '3月10日 23:50')).toEqual({ '今天 23:50': false, '3月10日 23:50': true })
})

it('keeps read what was read without a connection, and nothing that came later', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  const { stateOf } = await import('../../../backend/chat/conversations')
  const unread = () => [app.phone.chat.cloudUnread['talk-1-7'] ?? 0, stateOf('1').unread['talk-1-7'] ?? 0]
  await app.tap('稍后')
  await app.wait(400)
  await app.tap('阿泽医生')
  await app.back()
  await write(7, '豆包好些了吗？')
  await app.settle()
  expect(unread()).toEqual([1, 1])

  goOffline(true)
  await app.tap('阿泽医生')
  expect(app.sees('豆包好些了吗？')).toBe(true)
  await app.back()
  expect(unread()).toEqual([0, 1])
  await write(7, '我在医院')
  goOffline(false)
  await app.wait(100)
  expect(unread()).toEqual([1, 1])
  await app.tap('阿泽医生')
  await app.back()
  expect(unread()).toEqual([0, 0])
})

it('says that a chat can’t be found, and takes no message for it until it is there', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}4242` })
  expect([app.sees('会话不存在'), document.querySelector('.page:not([inert]) textarea')]).toEqual([true, null])
  const { person, users } = await import('../../../backend/user/users')
  users.push(person(4242, '晚到的人', '13800004242', '', ''))
  app.modules.phone.bus.emit('im:session-ready')
  await app.settle()
  expect([app.seen('会话不存在', '晚到的人'), Boolean(app.find('发消息…', 'textarea'))]).toEqual([
    { 会话不存在: false, 晚到的人: true },
    true,
  ])
})

it('reports whom the user talks to, and shows their page', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  await app.tap('阿泽医生')
  expect(app.requests('GET', '/community/users/*/posts').at(-1)?.path).toBe('/community/users/7/posts')
  await app.back()
  await app.tap('会话菜单')
  await app.tap('举报用户')
  await app.wait(400)
  await app.tap('诈骗欺诈')
  await app.tap('提交举报')
  expect(app.requests('POST', '/community/users/*/report')).toMatchObject([
    { path: '/community/users/7/report', body: { reason: '诈骗欺诈', description: '', source: 'im_chat' } },
  ])
})

it('leads from a notice of the platform to what it is about, and lets nobody write where nobody reads', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const ways = [
    [{ type: 'navigateTo', url: '/pages/pet/index' }, 'pages/pet/index'],
    [{ type: 'switchTab', url: '/pages/activity/index' }, 'pages/activity/index'],
    [{ type: 'webview', url: 'https://www.pawlyra.example/notice' }, 'pages/web/trusted'],
    [{ url: 'https://elsewhere.example' }, 'pages/im/chat'],
  ] as const
  for (const [index, [action, route]] of ways.entries()) {
    await app.go(`${LONG_AGO}90001`)
    await write(90001, { title: `第${index}条`, action }, 'action-card')
    await app.settle()
    expect([document.querySelector('.page:not([inert]) textarea'), app.sees('会话菜单')]).toEqual([null, false])
    await app.tap(`第${index}条`)
    expect([action, app.route()]).toEqual([action, route])
  }
})

it('offers no way to block the customer service, and the way back to the messages', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}90003` })
  expect([Boolean(app.find('输入消息…', 'textarea')), document.querySelector('[aria-label="会话菜单"]')]).toEqual([true, null])
  await app.tap('返回')
  expect(app.route()).toBe('pages/im/index')
})

it('reads back to the first words, also after a page that did not come', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}2` })
  const { messages } = app.phone.chat.findConversation('talk-1-2')!
  vi.spyOn(messages, 'loadOlder').mockRejectedValueOnce(new Error('cut'))
  const scrollUp = async () => {
    document.querySelector('.page:not([inert]) .page__scroller')!.dispatchEvent(new Event('scroll'))
    await app.wait(100)
  }
  await scrollUp()
  expect(app.sees('能帮我喂一下猫吗？')).toBe(false)
  await app.tap('加载失败，点击重试')
  await app.wait(100)
  expect(app.sees('能帮我喂一下猫吗？')).toBe(true)
})

it('counts what came as read once it is seen, not while another page covers the chat', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { stateOf } = await import('../../../backend/chat/conversations')
  const unread = () => stateOf('1').unread['talk-1-7'] ?? 0
  await app.go('/pages/setting/block-list')
  await write(7, '豆包好些了吗？')
  await app.settle()
  expect(unread()).toBe(1)
  await app.back()
  expect(unread()).toBe(0)
})
