import { expect, it } from 'vitest'

import { LONG_AGO, goOffline } from '../../../test/chat'
import { startApp } from '../../../test/start-app'

it('takes what was unread along with a conversation that is deleted', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  await app.tap('稍后')
  await app.wait(400)
  const unread = () => Number(document.querySelector('.tab__badge')?.textContent)
  const before = unread()
  await app.swipe('老陈', -120)
  await app.tap('删除')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  expect(app.seen('已删除会话', '老陈')).toEqual({ 已删除会话: true, 老陈: false })
  expect(unread()).toBe(before - 2)
})

it('never shows the interaction notices among the conversations while it learns whose they are', async () => {
  let answer = () => {}
  const answered = new Promise<void>(resolve => (answer = resolve))
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/im/index',
    answers: {
      'GET /system-config/uni-im/system-account': async (_, own) => {
        await answered
        return own()
      },
    },
  })
  const shown = () => [...document.querySelectorAll('main b')].filter(title => title.textContent === '互动消息').length
  expect([shown(), app.sees('老陈')]).toEqual([1, false])
  answer()
  await app.settle()
  expect([shown(), app.sees('老陈')]).toEqual([1, true])
})

it('reaches what lies behind many conversations that were deleted', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/setting/block-list' })
  const { say } = await import('../../../backend/chat/service')
  const { conversationOf } = await import('../../../backend/chat/conversations')
  for (let from = 500; from < 530; from += 1) say(String(from), '3', { type: 'text', body: `Nr. ${from}` })
  for (let from = 505; from < 530; from += 1) conversationOf(String(from), '3').hidden.add('3')
  const again = await app.restart({ open: '/pages/setting/block-list' })
  // The first page holds one of them. The next one doesn't come until the user looks again.
  const { conversations } = again.phone.chat
  const { loadMore } = conversations
  let asked = 0
  conversations.loadMore = async () => {
    asked += 1
    if (asked === 2) throw new Error('cut')
    await loadMore()
  }
  const look = async (tab: string) => {
    await again.modules.phone.switchTab(tab)
    await again.settle()
    return document.querySelectorAll('.row__preview').length
  }
  expect([await look('/pages/im/index'), await look('/pages/index/index'), await look('/pages/im/index')]).toEqual([0, 0, 5])
})

it('leaves a banner behind on the way to the messages', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/im/index' })
  await app.tap('稍后')
  await app.wait(400)
  await app.tap('首页')
  const { say } = await import('../../../backend/chat/service')
  say('2', '3', { type: 'text', body: '团团今天吃草了吗？' })
  await app.settle()
  const banners = () => document.querySelectorAll('.page:not([inert]) .banner').length
  expect(banners()).toBe(1)
  await app.tap('消息')
  expect([app.route(), banners()]).toEqual(['pages/im/index', 0])
})

it('shows a deleted conversation closed when its user writes again', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  await app.tap('稍后')
  await app.wait(400)
  await app.swipe('老陈', -120)
  await app.tap('删除')
  await app.wait(400)
  await app.tap('删除')
  await app.wait(400)
  expect(app.sees('老陈')).toBe(false)
  const { say } = await import('../../../backend/chat/service')
  say('2', '1', { type: 'text', body: '面包想豆包了' })
  await app.settle()
  expect(app.find('老陈', 'button').closest<HTMLElement>('.swipe__row')!.style.transform).toBe('')
})

it('asks again for messages that did not come, and reaches the oldest talk', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/setting/block-list' })
  const { say } = await import('../../../backend/chat/service')
  for (let from = 500; from < 530; from += 1) say(String(from), '3', { type: 'text', body: `Nr. ${from}` })
  const { cloud } = app.phone.chat
  const { login } = cloud
  cloud.login = async () => ({ errCode: 'DOWN', errMsg: '稍后再试' })
  const { logoutChat } = await import('@/utils/chat/login')
  await logoutChat('test')
  await app.modules.phone.switchTab('/pages/im/index')
  await app.settle()
  expect(app.sees('消息加载失败')).toBe(true)

  cloud.login = login
  await app.tap('重新加载')
  expect(app.seen('Nr. 529', 'Nr. 500')).toEqual({ 'Nr. 529': true, 'Nr. 500': false })
  const page = document.querySelector('.page:not([inert]) .page__scroller')!
  for (const name of ['scrollHeight', 'clientHeight']) Object.defineProperty(page, name, { value: 667 })
  page.dispatchEvent(new Event('scroll'))
  await app.settle()
  expect(app.sees('Nr. 500')).toBe(true)
})

it('fetches the other talks by itself when the line was cut after one had been opened', async () => {
  const app = await startApp({ signedIn: '艾米', open: `${LONG_AGO}2` })
  goOffline(true)
  await app.modules.phone.switchTab('/pages/im/index')
  await app.settle()
  expect(app.seen('老陈', '豆豆妈')).toEqual({ 老陈: true, 豆豆妈: false })
  goOffline(false)
  await app.wait(100)
  expect(app.seen('老陈', '豆豆妈')).toEqual({ 老陈: true, 豆豆妈: true })
})

it('counts what is new, but for talks that are muted', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/im/index' })
  const { say } = await import('../../../backend/chat/service')
  const unread = () => Number(document.querySelector('.tab__badge')?.textContent)
  const before = unread()
  const counted = []
  for (const from of ['8', '2']) {
    say(from, '1', { type: 'text', body: '在吗？' })
    await app.settle()
    counted.push(unread() - before)
  }
  expect(counted).toEqual([0, 1])
})
