import { describe, expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const HOME = '/pages/index/index'
const QUIET = { 'GET /messages/announcements/popup': () => ({ announcement: null }) }

const post = (id: number) => ({ id, content: `第 ${id} 条。`, author: { id: 50, nickname: '橘子汽水' } })
const page = (number: number, pages: number, ...ids: number[]) => ({ posts: ids.map(post), pagination: { page: number, pages } })

type App = Awaited<ReturnType<typeof startApp>>

const shown = () => [...document.querySelectorAll('article')].map(card => Number(/第 (\d+) 条/.exec(card.textContent ?? '')?.[1]))
const asked = (app: App) => app.requests('GET', '/community/posts').map(({ query }) => query.page)

async function scroll(app: App, scrollTop: number) {
  const scroller = document.querySelector('.page:not([inert]) .page__scroller')!
  scroller.scrollTop = scrollTop
  scroller.dispatchEvent(new Event('scroll'))
  await app.settle()
}

describe('the feed', () => {
  const open = (first: unknown, signedIn = '艾米') =>
    startApp({ open: HOME, signedIn, answers: { ...QUIET, 'GET /community/posts': () => first } })

  it('goes on where it was when a page or a refresh fails', async () => {
    const app = await open(page(1, 3, 1, 2))
    app.answer('GET /community/posts', () => refusal(500, 'BROKEN', '服务开小差了'))
    await app.tap('加载更多')
    expect(app.sees('加载失败，请稍后重试')).toBe(false)
    await app.tap('知道了')
    await app.wait(500)
    app.answer('GET /community/posts', () => page(2, 3, 3))
    await app.tap('加载失败，点击重试')

    app.answer('GET /community/posts', () => new Error('offline'))
    app.modules.phone.bus.emit('diaryPublished')
    await app.settle()
    expect({ shown: shown(), '加载失败，请稍后重试': app.sees('加载失败，请稍后重试') }).toEqual({
      shown: [1, 2, 3],
      '加载失败，请稍后重试': true,
    })

    app.answer('GET /community/posts', () => page(3, 3, 3, 4))
    await app.tap('加载更多')
    expect([shown(), asked(app)]).toEqual([
      [1, 2, 3, 4],
      ['1', '2', '2', '1', '3'],
    ])
    expect(app.sees('已经到底啦')).toBe(true)
  })

  it('brings what is new when it is pulled down', async () => {
    const app = await open(page(1, 1, 1))
    app.answer('GET /community/posts', () => page(1, 1, 2, 1))
    await app.swipe('第 1 条', 0, 200)
    await app.wait(400)
    expect(shown()).toEqual([2, 1])
  })

  it('offers to try again when nothing came', async () => {
    const app = await open(new Error('offline'))
    app.answer('GET /community/posts', () => ({ posts: [post(1)] }))
    await app.tap('重新加载')
    expect({ shown: shown(), 已经到底啦: app.sees('已经到底啦') }).toEqual({ shown: [1], 已经到底啦: true })
  })

  it('tells a guest once where the reading ends, and keeps what was read', async () => {
    const app = await open(page(1, 9, 1), '')
    app.answer('GET /community/posts', () => refusal(403, 'COMMUNITY_LOGIN_REQUIRED_FOR_MORE'))
    await app.tap('加载更多')
    await app.tap('稍后')
    await app.wait(500)
    expect({ shown: shown(), 加载失败: app.sees('加载失败'), 加载更多: app.sees('加载更多') }).toEqual({
      shown: [1],
      加载失败: false,
      加载更多: true,
    })
    await app.tap('喜欢')
    expect(app.route()).toBe('pages/login/index')

    app.answer('GET /community/posts', ({ query }) => page(Number(query.page), 9, Number(query.page)))
    await app.signInAnew('13800000003')
    expect(shown(), 'it goes on for whoever signs in').toEqual([1, 2])
  })

  it('shows a like that was given on the page of the post, and none on other posts', async () => {
    const app = await startApp({ open: HOME, signedIn: '艾米', answers: QUIET })
    const hearts = () => [...document.querySelectorAll('article.post [aria-label="喜欢"]')].map(heart => heart.getAttribute('aria-pressed'))
    const [first, ...others] = hearts()
    document.querySelector<HTMLElement>('article.post')!.click()
    await app.settle()
    await app.tap('喜欢')
    await app.back()
    expect([app.route(), hearts()]).toEqual(['pages/index/index', [first === 'true' ? 'false' : 'true', ...others]])
  })

  it('shows its user under the new name, and everybody else under their own', async () => {
    const own = { ...post(2), author: { id: 1, nickname: '艾米' } }
    const app = await open({ posts: [post(1), own] })
    await app.go('/pages/user/profile-info')
    await app.type('请输入昵称', '艾米莉')
    await app.tap('保存资料')
    await app.wait(2000)
    const authors = [...document.querySelectorAll('article .post__author')].map(author => author.textContent?.trim())
    expect([app.route(), authors]).toEqual(['pages/index/index', ['橘子汽水', '艾米莉']])
  })

  it('shows the hearts of whoever looks, also when the same user signs in again', async () => {
    const app = await startApp({
      open: HOME,
      signedIn: '艾米',
      answers: { ...QUIET, 'GET /community/posts': ({ header }) => ({ posts: [{ ...post(1), is_liked: header.has('authorization') }] }) },
    })
    const liked = () => app.find('喜欢').getAttribute('aria-pressed')
    const { clearSession } = await import('@/utils/api/session')
    await clearSession()
    await app.settle()
    expect(liked()).toBe('false')
    await app.signInAnew('13800000001')
    expect(liked()).toBe('true')
  })

  it('drops a post that its writer has deleted once the tap on it finds nothing', async () => {
    const app = await open({ posts: [post(1), post(2)] })
    app.answer('GET /community/posts/*', () => refusal(404, 'NOT_FOUND', '这条分享不存在或已被删除'))
    await app.tap('第 1 条', 'article')
    await app.tap('知道了')
    await app.wait(2000)
    expect({ route: app.route(), shown: shown() }).toEqual({ route: 'pages/index/index', shown: [2] })
  })

  it('says of a post that its page has shown approved no longer that it waits for its review', async () => {
    const app = await open({ posts: [{ ...post(1), audit_status: 'pending' }] })
    expect(app.sees('审核中')).toBe(true)
    app.answer('GET /community/posts/*', () => ({ post: { ...post(1), audit_status: 'approved' } }))
    await app.tap('第 1 条', 'article')
    await app.back()
    expect(app.seen('第 1 条', '审核中')).toEqual({ '第 1 条': true, 审核中: false })
  })

  it('says how old a post is by now', async () => {
    const app = await open({ posts: [{ ...post(1), create_time: '2026-03-10T09:58:00' }] })
    expect(app.sees('2 分钟前')).toBe(true)
    await app.wait(10 * 60_000)
    expect(app.sees('12 分钟前')).toBe(true)
  })
})

describe('the header', () => {
  it('greets the user, and leads a guest to the sign-in', async () => {
    const app = await startApp({ open: HOME, signedIn: '艾米', answers: QUIET })
    expect(app.seen('艾米', '欢迎回来')).toEqual({ 艾米: true, 欢迎回来: true })
    const guest = await startApp({ open: HOME, answers: QUIET })
    expect(guest.sees('Pawlyra登录后同步服务与提醒')).toBe(true)
    await guest.tap('登录后同步服务与提醒')
    expect(guest.route()).toBe('pages/login/index')
  })

  it('leaves on the way down and comes back on the way up', async () => {
    const app = await startApp({ open: HOME, answers: QUIET })
    const header = document.querySelector('header')!
    const steps: [number, 'shown' | 'hidden'][] = [
      [60, 'shown'],
      [79, 'shown'],
      [84, 'shown'],
      [89, 'shown'],
      [100, 'hidden'],
      [96, 'hidden'],
      [105, 'hidden'],
      [97, 'shown'],
      [300, 'hidden'],
      [20, 'shown'],
    ]
    for (const [top, state] of steps) {
      await scroll(app, top)
      expect(header.hasAttribute('inert') ? 'hidden' : 'shown', `at ${top}`).toBe(state)
    }
  })
})

describe('an announcement', () => {
  const open = (versionKey: string, world?: App) => {
    const start = {
      open: HOME,
      answers: { 'GET /messages/announcements/popup': () => ({ announcement: { versionKey, title: versionKey } }) },
    }
    return world ? world.restart(start) : startApp(start)
  }

  it('shows once for each version', async () => {
    const first = await open('春天')
    expect(first.sees('春天')).toBe(true)
    const again = await open('春天', first)
    expect(again.sees('春天')).toBe(false)
    expect((await open('夏天', again)).sees('夏天')).toBe(true)
  })

  it('covers home alone: whoever has gone on reads it on the way back', async () => {
    const app = await startApp({ open: HOME, answers: QUIET })
    const { arrived, release } = app.hold('GET /messages/announcements/popup')
    const goOn = () => app.modules.phone.navigateTo('/pages/login/index')
    await goOn()
    await app.back()
    await arrived
    await goOn()
    release()
    await app.settle()
    expect(app.sees('我知道了')).toBe(false)
    await app.back()
    expect(app.sees('我知道了')).toBe(true)
  })

  it('waits until an update prompt is over', async () => {
    const app = await startApp({ open: HOME, answers: QUIET })
    const { beginUpdatePopupBusy, endUpdatePopupBusy } = await import('@/utils/app-update/popup')
    app.answer('GET /messages/announcements/popup', () => ({ announcement: { versionKey: '春天', title: '春天' } }))
    beginUpdatePopupBusy()
    await app.modules.phone.navigateTo('/pages/login/index')
    await app.back()
    expect(app.sees('春天')).toBe(false)
    endUpdatePopupBusy()
    await app.settle()
    expect(app.sees('春天')).toBe(true)
  })
})
