import { expect, it, vi } from 'vitest'

import { startApp } from '../../../test/start-app'

const LONG_AGO = '/pages/im/chat?user_id='

/** Somebody writes to 艾米 from another phone. */
async function write(from: number, body: unknown, type = 'text') {
  const { say } = await import('../../../backend/chat/service')
  say(String(from), '1', { type, body })
}

function goOffline(offline: boolean) {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(!offline)
  dispatchEvent(new Event(offline ? 'offline' : 'online'))
}

async function send(app: Awaited<ReturnType<typeof startApp>>, text: string) {
  await app.type('发消息…', text)
  app.find('发消息…', 'textarea').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }))
  await app.settle()
}

/** Signs out, and this user in, on the page that is open. */
async function signInAgain(app: Awaited<ReturnType<typeof startApp>>, name: string, between = () => {}) {
  const { applyLoginSession, clearSession } = await import('@/utils/api/session')
  const { openSession } = await import('../../../backend/user/sessions')
  const { users } = await import('../../../backend/user/users')
  const { ownRecord } = await import('../../../backend/user/records')
  const user = users.find(({ nickname }) => nickname === name)!
  await clearSession()
  await app.settle()
  between()
  await applyLoginSession(openSession(user, app.phone.device.device?.().deviceId), { userInfo: ownRecord(user) })
  await app.wait(1000)
}

const count = (words: string) => [...document.querySelectorAll('.bubble')].filter(bubble => bubble.textContent === words).length

it('shows a message that failed without a connection, and sends it again once', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  expect(app.sees('按体重选，别买大一号的。')).toBe(true)
  goOffline(true)
  await send(app, '买到药了')
  expect(app.seen('买到药了', '发送失败 · 点击重试')).toEqual({ 买到药了: true, '发送失败 · 点击重试': true })

  goOffline(false)
  await app.wait(100)
  await app.tap('发送失败 · 点击重试')
  await app.wait(4000)
  expect(app.sees('发送失败')).toBe(false)
  expect(count('买到药了')).toBe(1)
})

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

it('holds an adoption enquiry back until the other side answers, wherever the user is by then', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}6&adoption_post_id=3` })
  await send(app, '它还在找家吗？')
  expect(app.find('等待对方回复后可继续发送', 'textarea')).toHaveProperty('disabled', true)
  await write(6, { title: '通知' }, 'action-card')
  await app.settle()
  expect(app.sees('对方回复前仅可发送一条消息')).toBe(true)

  await app.go('/pages/setting/block-list')
  await write(6, '在的')
  await app.settle()
  await app.back()
  expect(app.find('发消息…', 'textarea')).toHaveProperty('disabled', false)
})

it('blocks a person, and the conversation leaves the list', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  await app.tap('稍后')
  await app.wait(400)
  await app.tap('阿泽医生')
  await app.tap('会话菜单')
  await app.tap('拉黑对方')
  await app.wait(400)
  await app.tap('确认拉黑')
  await app.wait(400)
  expect(app.sees('已拉黑并隐藏会话')).toBe(true)
  await app.wait(1000)
  expect(app.route()).toBe('pages/im/index')
  expect(app.sees('阿泽医生')).toBe(false)
  expect(app.phone.chat.findConversation('talk-1-7')!.messages.all).toEqual([])

  await app.go(`${LONG_AGO}7`)
  await app.tap('会话菜单')
  await app.tap('取消拉黑')
  await app.wait(400)
  await app.tap('取消拉黑')
  await app.wait(400)
  await app.back()
  expect(app.sees('阿泽医生')).toBe(true)
})

it('takes the posts of somebody blocked in a chat out of the feed below', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/index/index' })
  await app.settle()
  const posts = () => [...document.querySelectorAll('article')].filter(post => post.textContent?.includes('阿泽医生')).length
  expect(posts()).toBeGreaterThan(0)

  await app.go(`${LONG_AGO}7`)
  await app.tap('会话菜单')
  await app.tap('拉黑对方')
  await app.wait(400)
  await app.tap('确认拉黑')
  await app.wait(1400)
  expect({ route: app.route(), posts: posts() }).toEqual({ route: 'pages/index/index', posts: 0 })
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

it('lists likes and comments, newest first', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/interaction' })
  expect(app.text().indexOf('救助站的阿May')).toBeLessThan(app.text().indexOf('奶茶这个眼神，我认得。'))
  const nobody = await startApp({ signedIn: '小满', open: '/pages/im/interaction' })
  expect(nobody.sees('暂无互动消息')).toBe(true)
})

it('finds the notices behind many other messages of the account', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  for (let count = 0; count < 45; count += 1) await write(90002, { title: '通知' }, 'action-card')
  await app.go('/pages/im/interaction')
  expect(app.seen('救助站的阿May', '暂无互动消息')).toEqual({ 救助站的阿May: true, 暂无互动消息: false })
})

it('says that there are no notices only when it knows', async () => {
  const account = 'GET /system-config/uni-im/system-account'
  const answers = { [account]: () => new Error('cut') }
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/interaction', answers })
  expect(app.seen('暂无互动消息', '加载失败')).toEqual({ 暂无互动消息: false, 加载失败: true })
  app.answer(account, (_, own) => own())
  await app.tap('重新加载')
  expect(app.sees('救助站的阿May')).toBe(true)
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

async function sendPhoto(app: Awaited<ReturnType<typeof startApp>>, ready = Promise.resolve()) {
  const { keepFile } = await import('@/phone/browser/files')
  const tempFilePaths = [keepFile(new File(['photo'], 'a.png', { type: 'image/png' }))]
  app.phone.images.choose = () => ready.then(() => ({ tempFilePaths }))
  await app.tap('更多')
  await app.tap('图片')
  await app.tap('从相册选择')
  await app.wait(400)
}

it('says in plain words that a photo could not be sent', async () => {
  const answers = { 'POST /uploads': () => new Error('cut') }
  const app = await startApp({ phone: 'harmony', signedIn: '艾米', open: `${LONG_AGO}2`, answers })
  await sendPhoto(app)
  expect(app.seen('图片发送失败', ':fail')).toEqual({ 图片发送失败: true, ':fail': false })
})

it('never sends a photo in the name of whoever signs in while it is made smaller', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '艾米', open: `${LONG_AGO}2` })
  let arrive = () => {}
  await sendPhoto(app, new Promise(resolve => (arrive = resolve)))
  await signInAgain(app, '老陈')
  arrive()
  await app.wait(1000)
  expect(app.requests('POST', '/uploads')).toEqual([])
})

it('never sends a photo in the name of whoever signs in while it is uploaded', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '艾米', open: `${LONG_AGO}2` })
  const upload = app.hold('POST /uploads')
  await sendPhoto(app)
  await upload.arrived
  await signInAgain(app, '老陈')
  upload.release()
  await app.wait(1000)
  const talk = await app.phone.chat.getConversation({ user_id: '1' })
  // Nothing has come since the sign-in.
  expect(talk!.messages.all).toEqual([])
})

it('keeps what was typed and not sent', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const typed = () => (app.find('发消息…', 'textarea') as HTMLTextAreaElement).value
  await app.go(`${LONG_AGO}7`)
  await app.type('发消息…', '还想问一下')
  await app.back()
  await app.go(`${LONG_AGO}2`)
  expect(typed()).toBe('')
  await app.back()
  await app.go(`${LONG_AGO}7`)
  expect(typed()).toBe('还想问一下')
  await app.tap('表情')
  await app.tap('发送')
  await app.back()
  await app.go(`${LONG_AGO}7`)
  expect(typed()).toBe('')
})

it('keeps what could not be sent for its writer alone, once the session has ended elsewhere', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { endSessions } = await import('../../../backend/user/sessions')
  const { users } = await import('../../../backend/user/users')
  const written = async () => {
    const talk = await app.phone.chat.getConversation({ user_id: '7' })
    return talk!.messages.all.filter(({ from_uid: from }) => from === '1').slice(-2)
  }
  await app.go(`${LONG_AGO}7`)
  await send(app, '谢谢')
  const [, thanks] = await written()
  // It has arrived, only the answer was lost.
  thanks!.state = -200
  endSessions(users.find(({ nickname }) => nickname === '艾米')!)
  await send(app, '买到药了')
  expect(app.sees('登录已失效，请重新登录')).toBe(true)
  await app.wait(2000)
  expect(app.route()).toBe('pages/login/index')

  await app.signInAnew('13800000002')
  await app.go(`${LONG_AGO}7`)
  expect(app.sees('买到药了')).toBe(false)
  await app.signInAnew('13800000001')
  await app.go(`${LONG_AGO}7`)
  expect((await written()).map(({ body, state }) => [body, state])).toEqual([
    ['谢谢', 100],
    ['买到药了', -200],
  ])
  await app.tap('发送失败 · 点击重试')
  expect((await written()).map(({ state }) => state)).toEqual([100, 100])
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

it('tells that a message to a closed account did not arrive', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { call } = await import('../../../test/backend')
  await call('阿泽医生', 'POST', '/user/account/delete', { code: '246810' })
  await send(app, '在吗？')
  expect(app.seen('在吗？', '发送失败 · 点击重试')).toEqual({ '在吗？': true, '发送失败 · 点击重试': true })
})

it('knows in its menu what became of a block on another page', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { blockUser, unblockUser } = await import('@/utils/user/blocks')
  const offers = async (entry: string) => {
    await app.tap('会话菜单')
    const offered = app.sees(entry)
    await app.tap('取消')
    await app.wait(400)
    return offered
  }
  for (const [change, entry] of [
    [blockUser, '取消拉黑'],
    [unblockUser, '拉黑对方'],
  ] as const) {
    await app.go('/pages/setting/block-list')
    await change(7)
    await app.back()
    expect([entry, await offers(entry)]).toEqual([entry, true])
  }
})

it('believes no answer that is older than the user’s own change', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}12` })
  const status = app.hold('GET /user/blocks/*/status')
  await app.go('/pages/setting/block-list')
  await app.back()
  await status.arrived
  for (const step of ['会话菜单', '取消拉黑', '取消拉黑']) {
    await app.tap(step)
    await app.wait(400)
  }
  status.release()
  await app.settle()
  await app.tap('会话菜单')
  expect(app.sees('拉黑对方')).toBe(true)
})

it('tells the giver of an animal which one the enquiry is about, and lets one message be written until they answer', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/adoption/detail?id=9001' })
  await app.tap('聊天')
  const gate = { reply_gate_active: true, reply_gate_owner_uid: 3 }
  const sent = vi.spyOn(app.phone.chat.cloud, 'send').mockResolvedValue({ data: { _id: '99999', ...gate } } as never)
  await send(app, ' 桂花还在找家吗？ ')
  expect(sent.mock.calls).toMatchObject([
    [{ type: 'text', body: '桂花还在找家吗？', from_uid: '3', to_uid: '1', chat_source: { scene: 'adoption', post_id: 9001 } }],
  ])
  expect(app.find('等待对方回复后可继续发送', 'textarea')).toHaveProperty('disabled', true)
})

it('sends photos where the other phone finds them, and opens the one that is tapped', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '艾米', open: `${LONG_AGO}2` })
  const sent = vi.spyOn(app.phone.chat.cloud, 'send')
  const opened = vi.spyOn(app.phone.images, 'preview').mockResolvedValue()
  await sendPhoto(app)
  await sendPhoto(app)
  const urls = sent.mock.calls.map(([{ body }]) => (body as { url: string }).url)
  expect(urls).toEqual([expect.stringContaining('/uploads/'), expect.stringContaining('/uploads/')])
  await app.tap('查看图片')
  expect(opened.mock.calls[0]![0]).toMatchObject({ current: urls[1] })

  app.find('查看图片').querySelector('img')!.dispatchEvent(new Event('error'))
  await app.settle()
  expect(app.sees('图片已过期')).toBe(true)
  goOffline(true)
  goOffline(false)
  await app.wait(100)
  expect(app.sees('图片已过期')).toBe(false)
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

it('leads from a like, a comment and a follow to the post and the person', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/interaction' })
  const cards = app.phone.chat
    .findConversation('talk-1-90002')!
    .messages.all.map(({ body }) => body as { content?: string; post: { id: number } })
  const words = '奶茶这个眼神，我认得。'
  await app.tap(words)
  const { post } = cards.find(({ content }) => content === words)!
  expect([app.route(), app.requests('GET', '/community/posts/*').at(-1)?.path]).toEqual([
    'pages/community/detail',
    `/community/posts/${post.id}`,
  ])
  await app.back()
  await app.tap('老陈', '.notice__name')
  expect(app.requests('GET', '/community/users/*/posts').at(-1)?.path).toBe('/community/users/2/posts')
  await app.back()
  await app.tap('关注了你')
  expect(app.requests('GET', '/community/users/*/posts').at(-1)?.path).toBe('/community/users/121/posts')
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

it('keeps what is typed to its writer, also from the other side of the talk', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}2` })
  const typed = () => (app.find('发消息…', 'textarea') as HTMLTextAreaElement).value
  await app.type('发消息…', '生日惊喜别告诉老陈')
  await app.signInAnew('13800000002')
  await app.go(`${LONG_AGO}1`)
  expect(typed()).toBe('')
})

it('keeps what was written before the chat had loaded', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  goOffline(true)
  await app.go(`${LONG_AGO}2`)
  await app.wait(16_000)
  await send(app, '我在路上了')
  goOffline(false)
  await app.wait(100)
  expect(app.find('发消息…', 'textarea')).toHaveProperty('value', '我在路上了')
})

it('says why a message was refused, and sends it once the reason is gone', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { call } = await import('../../../test/backend')
  await call('阿泽医生', 'POST', '/user/blocks/1')
  await send(app, '在吗？')
  expect(app.sees('对方已将你拉黑，消息无法送达')).toBe(true)
  await call('阿泽医生', 'DELETE', '/user/blocks/1')
  await app.tap('重新发送')
  expect([app.sees('发送失败'), count('在吗？')]).toEqual([false, 1])
})

it('takes a message for sent that has arrived, although the answer to it was lost', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { cloud } = app.phone.chat
  const { send: deliver } = cloud
  vi.spyOn(cloud, 'send').mockImplementationOnce(message => deliver(message).then(() => Promise.reject(new Error('cut'))))
  await send(app, '买到药了')
  expect([count('买到药了'), app.sees('发送失败')]).toEqual([1, false])
})

it('lets the giver of an animal answer whoever has to wait for that', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}10` })
  expect(app.phone.chat.findConversation('talk-1-10')).toMatchObject({ reply_gate_active: true, reply_gate_owner_uid: '10' })
  await send(app, '可以，周六来看它吧')
  expect([count('可以，周六来看它吧'), app.sees('发送失败')]).toEqual([1, false])
})
