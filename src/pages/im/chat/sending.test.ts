import { expect, it, vi } from 'vitest'

import { LONG_AGO, count, goOffline, send, signInAgain, write } from '../../../../test/chat'
import { startApp } from '../../../../test/start-app'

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

it('still shows a message that was sent again late, and all before it, once its chat is opened anew', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  await app.go(`${LONG_AGO}7`)
  goOffline(true)
  await send(app, '买到药了')
  goOffline(false)
  await app.wait(100)
  for (let nr = 0; nr < 30; nr += 1) await write(7, `第${nr}条`)
  await app.wait(100)
  await app.tap('重新发送')
  await app.back()
  await app.go(`${LONG_AGO}7`)
  expect(app.seen('买到药了', '发送失败', '按体重选，别买大一号的。')).toEqual({
    买到药了: true,
    发送失败: false,
    '按体重选，别买大一号的。': true,
  })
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

it('tells that a message to a closed account did not arrive', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { call } = await import('../../../../test/backend')
  await call('阿泽医生', 'POST', '/user/account/delete', { code: '246810' })
  await send(app, '在吗？')
  expect(app.seen('在吗？', '发送失败 · 点击重试')).toEqual({ '在吗？': true, '发送失败 · 点击重试': true })
})

it('says why a message was refused, and sends it once the reason is gone', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}7` })
  const { call } = await import('../../../../test/backend')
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

it('lets the giver of an animal answer whoever has to wait for that', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}10` })
  expect(app.phone.chat.findConversation('talk-1-10')).toMatchObject({ reply_gate_active: true, reply_gate_owner_uid: '10' })
  await send(app, '可以，周六来看它吧')
  expect([count('可以，周六来看它吧'), app.sees('发送失败')]).toEqual([1, false])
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

it('keeps what could not be sent for its writer alone, once the session has ended elsewhere', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/setting/block-list' })
  const { endSessions } = await import('../../../../backend/user/sessions')
  const { users } = await import('../../../../backend/user/users')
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
