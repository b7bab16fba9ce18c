import { expect, it, vi } from 'vitest'

import { call } from '../../../test/backend'
import { refusal, startApp } from '../../../test/start-app'

const LIST = 'GET /community/nearby-friends'
const GATE = '允许使用我的位置'

const open = (more: Parameters<typeof startApp>[0] = {}) => startApp({ signedIn: '艾米', open: '/pages/activity/nearby-friends', ...more })
type App = Awaited<ReturnType<typeof open>>

async function allow({ tap, wait }: App) {
  await tap(GATE)
  await tap('允许')
  await wait(300)
  await tap('允许')
}

async function clear({ tap, wait }: App) {
  await tap('清除位置')
  await wait(300)
  await tap('清除')
}

/** Above another page, while a look at the list is on its way back. */
async function clearDuringLook() {
  const app = await open({ open: '/pages/activity/index' })
  await app.go('/pages/activity/nearby-friends')
  await allow(app)
  const look = app.hold(LIST)
  await app.tap('猫咪')
  await look.arrived
  await clear(app)
  return { app, look }
}

/** The phone looks for its position until the test tells how that ended. */
function holdPosition({ phone }: App) {
  const here = { latitude: 31.2, longitude: 121.4, name: '家' }
  let end!: (outcome: typeof here | Error) => void
  const position = new Promise<typeof here>((resolve, reject) => {
    end = outcome => (outcome instanceof Error ? reject(outcome) : resolve(outcome))
  })
  vi.spyOn(phone.location!, 'position').mockReturnValueOnce(position)
  return { find: () => end(here), fail: () => end(new Error('no signal')) }
}

const kept = ({ phone }: App) => phone.storage.get('nearby_friends_location_coords')

it('shows who lives nearby once the user allows it, and greets them', async () => {
  const app = await open()
  await allow(app)
  expect(app.seen('已定位到华山绿地附近', '老陈', '面包 · 柯基', '260m')).toEqual({
    已定位到华山绿地附近: true,
    老陈: true,
    '面包 · 柯基': true,
    '260m': true,
  })
  expect(app.requests('GET', '/community/nearby-friends')[0]?.query).toEqual({
    latitude: '31.2146',
    longitude: '121.435',
    radius: '5000',
    type: 'all',
    page: '1',
    limit: '10',
  })

  const greeting = app.hold('POST /community/nearby-friends/*/greet')
  const button = app.find('打招呼', 'button')
  button.click()
  button.click()
  greeting.release()
  await app.settle()
  expect(app.requests('POST', '/community/nearby-friends/*/greet')).toHaveLength(1)
  expect(app.sees('，等 TA 回应吧')).toBe(true)

  await app.tap('加载更多')
  expect(app.sees('已展示 14 / 14 位宠友')).toBe(true)
  await app.tap('老陈')
  expect(app.route()).toBe('pages/community/author-profile')
  await app.back()
  expect(app.seen('✓ 已打招呼', '已展示 14 / 14 位宠友')).toEqual({ '✓ 已打招呼': true, '已展示 14 / 14 位宠友': true })
})

it('narrows the circle and the kind of pets', async () => {
  const app = await open()
  await allow(app)
  await app.tap('筛选')
  await app.tap('1 公里')
  await app.tap('查看附近宠友')
  await app.tap('猫咪')
  expect(app.requests('GET', '/community/nearby-friends').at(-1)?.query).toMatchObject({ radius: '1000', type: 'cat', page: '1' })
  expect(app.seen('老陈', 'Momo酱', '栗子炒年糕')).toEqual({ 老陈: false, Momo酱: true, 栗子炒年糕: false })
})

it('lets a position that comes after its removal count for nothing', async () => {
  for (const end of ['find', 'fail'] as const) {
    const app = await open()
    await allow(app)
    await app.wait(3000)
    const position = holdPosition(app)
    await app.swipe('老陈', 0, 200)
    await clear(app)
    await app.wait(300)
    const before = app.requests('GET', '/community/nearby-friends').length
    position[end]()
    await app.wait(300)
    expect({ gate: app.sees(GATE), kept: kept(app), toast: app.sees('暂时无法获取位置') }).toEqual({ gate: true, toast: false })
    expect(app.requests('GET', '/community/nearby-friends')).toHaveLength(before)
    expect(app.requests('DELETE', '/community/nearby-friends/location')).toHaveLength(1)
  }
})

it('says that a position is cleared only when others no longer see it', async () => {
  const app = await open()
  await allow(app)
  const clearAndSee = async () => {
    await clear(app)
    await app.wait(300)
    return { ...app.seen('清除失败，请稍后重试', '位置信息已清除', GATE), kept: Boolean(kept(app)) }
  }
  app.answer('DELETE /community/nearby-friends/location', () => new Error('offline'))
  expect(await clearAndSee()).toEqual({ '清除失败，请稍后重试': true, 位置信息已清除: false, [GATE]: false, kept: true })
  app.answer('DELETE /community/nearby-friends/location', (_, own) => own())
  expect(await clearAndSee()).toMatchObject({ 位置信息已清除: true, [GATE]: true, kept: false })
})

it('tells nobody the position again while it is being cleared', async () => {
  const { app, look } = await clearDuringLook()
  const sent = (method: string) => app.requests(method).filter(({ path }) => path.startsWith('/community/nearby-friends')).length

  const before = sent('GET')
  await app.back()
  await app.go('/pages/activity/nearby-friends')
  expect([sent('GET'), app.sees(GATE)]).toEqual([before, true])
  look.release()
  await app.settle()
  expect([sent('GET'), sent('DELETE')]).toEqual([before, 2])
})

it('clears no position that was not there when it was asked to', async () => {
  const meanwhile: [string, (app: App) => Promise<unknown>][] = [
    ['allowed anew', async app => app.back().then(() => app.go('/pages/activity/nearby-friends'))],
    ['of somebody else', app => app.signInAnew('13800000002')],
  ]
  for (const [whose, change] of meanwhile) {
    const { app, look } = await clearDuringLook()
    await change(app)
    app.answer(LIST, (_, own) => own())
    await app.tap(GATE)
    await app.wait(300)
    look.release()
    await app.wait(300)
    const cleared = app.requests('DELETE', '/community/nearby-friends/location').length
    expect({ whose, cleared, kept: Boolean(kept(app)), gate: app.sees(GATE) }).toEqual({ whose, cleared: 1, kept: true, gate: false })
  }
})

it.each(['first', 'second'])('tells a new position only once the old one is cleared, by the %s request', async slow => {
  const CLEAR = 'DELETE /community/nearby-friends/location'
  let deliver = () => {}
  const line = new Promise<void>(resolve => (deliver = resolve))
  let app: App
  if (slow === 'first') {
    app = await open({ open: '/pages/activity/index' })
    await app.go('/pages/activity/nearby-friends')
    await allow(app)
    app.answer(CLEAR, (_, own) => line.then(own))
    await clear(app)
  } else {
    const during = await clearDuringLook()
    app = during.app
    app.answer(CLEAR, (_, own) => line.then(own))
    during.look.release()
    app.answer(LIST, (_, own) => own())
  }
  await app.back()
  await app.go('/pages/activity/nearby-friends')
  const looks = () => app.requests('GET', '/community/nearby-friends').length
  const before = looks()
  await app.tap(GATE)
  await app.wait(300)
  const meanwhile = looks()
  deliver()
  await app.wait(300)
  expect([meanwhile - before, looks() - before, app.sees('老陈')]).toEqual([0, 1, true])
})

it('takes one new position by itself after a restart, and tells of no failure that nobody asked for', async () => {
  const first = await open()
  await allow(first)
  const app = await first.restart()
  expect(app.seen('老陈', '已定位到')).toEqual({ 老陈: true, 已定位到: false })

  const off = await app.restart({ launch: 'position=off' })
  expect(off.seen(GATE, '请先开启手机定位服务')).toEqual({ [GATE]: true, 请先开启手机定位服务: false })
  await off.tap(GATE)
  expect(off.sees('请先开启手机定位服务')).toBe(true)
})

it('covers the page only while a position is long in coming', async () => {
  const app = await open()
  const position = holdPosition(app)
  await allow(app)
  await app.wait(1100)
  const early = app.sees('正在获取位置...')
  await app.wait(400)
  const late = app.sees('正在获取位置...')
  position.fail()
  await app.wait(400)
  expect({ early, late, still: app.sees('正在获取位置...') }).toEqual({ early: false, late: true, still: true })
  await app.wait(400)
  expect(app.seen('正在获取位置...', GATE)).toEqual({ '正在获取位置...': false, [GATE]: true })
})

it('offers the settings to who has refused, and the sign-in to guests', async () => {
  const app = await open()
  await app.tap(GATE)
  await app.tap('允许')
  await app.wait(300)
  await app.tap('不允许')
  expect(app.sees('定位权限未开启，请稍后再试')).toBe(true)
  await app.tap(GATE)
  expect(app.sees('定位权限未开启，请前往系统设置开启。')).toBe(true)

  const guest = await open({ signedIn: undefined })
  await guest.tap('去登录')
  expect(guest.route()).toBe('pages/login/index')
})

it('tells a list that failed from an empty one', async () => {
  const app = await open({ answers: { [LIST]: () => new Error('offline') } })
  await allow(app)
  expect(app.seen('附近宠友加载失败', '附近暂时没有宠友')).toEqual({ 附近宠友加载失败: true, 附近暂时没有宠友: false })
  app.answer(LIST, () => ({ friends: null }))
  await app.tap('重新加载')
  expect(app.sees('附近暂时没有宠友')).toBe(true)
})

it('shows people to others only until they clear their position', async () => {
  const around = '/community/nearby-friends?latitude=31.2&longitude=121.4&radius=1000&type=all'
  const names = async (who: string) => {
    const { data } = await call<{ friends: { nickname: string }[] }>(who, 'GET', around)
    return data.friends.map(({ nickname }) => nickname)
  }
  expect(await names('艾米')).toContain('老陈')
  expect(await names('老陈')).toContain('艾米')
  await call('艾米', 'DELETE', '/community/nearby-friends/location')
  expect(await names('老陈')).not.toContain('艾米')
  expect(await names('小满')).toEqual([])

  const greetings = [1, 2].map(() => call('艾米', 'POST', '/community/nearby-friends/2/greet'))
  expect((await Promise.all(greetings)).map(({ code }) => code)).toEqual(['OK', 'ALREADY_GREETED'])
})

it('shows nobody else where the last user was', async () => {
  const app = await open()
  await allow(app)
  expect(kept(app)).toBeTruthy()
  await app.signInAnew('13800000002')
  await app.wait(1000)
  expect([app.sees(GATE), app.requests('GET', '/community/nearby-friends').length]).toEqual([true, 1])
})

it('greets and opens whoever was tapped, also when another phone has greeted them', async () => {
  const app = await open()
  const friends = [
    { id: 2, nickname: '老陈', greeted: true },
    { id: 8, nickname: '小暖' },
    { id: 7, nickname: '阿泽医生' },
  ]
  app.answer(LIST, () => ({ friends }))
  await allow(app)
  const { call } = await import('../../../test/backend')
  await call('艾米', 'POST', '/community/nearby-friends/7/greet')
  await app.tap('打招呼')
  expect(app.requests('POST', '/community/nearby-friends/*/greet').map(({ path }) => path)).toEqual(['/community/nearby-friends/7/greet'])
  expect([...document.querySelectorAll('.friend')].map(({ textContent }) => textContent!.includes('已打招呼'))).toEqual([true, false, true])
  await app.tap('阿泽医生')
  expect(app.requests('GET', '/community/users/*/posts').at(-1)?.path).toBe('/community/users/7/posts')
})

it('counts nobody as greeted whom the greeting did not reach', async () => {
  const GREET = 'POST /community/nearby-friends/*/greet'
  const app = await open({ answers: { [GREET]: () => refusal(500, 'BROKEN', '服务开小差了') } })
  await allow(app)
  await app.tap('打招呼')
  expect(app.seen('服务开小差了', '已打招呼')).toEqual({ 服务开小差了: true, 已打招呼: false })
  app.answer(GREET, (_, own) => own())
  await app.tap('打招呼')
  expect(app.seen('，等 TA 回应吧', '已打招呼')).toEqual({ '，等 TA 回应吧': true, 已打招呼: true })
})

it('leads from an empty search back to everybody', async () => {
  const app = await open()
  await allow(app)
  app.answer(LIST, () => ({ friends: [] }))
  await app.tap('筛选')
  await app.tap('1 公里')
  await app.tap('查看附近宠友')
  await app.tap('其他')
  app.answer(LIST, (_, own) => own())
  await app.tap('查看全部宠友')
  expect(app.requests('GET', '/community/nearby-friends').at(-1)?.query).toMatchObject({ radius: '5000', type: 'all' })
  expect(app.sees('老陈')).toBe(true)
})

it('looks from the place where the user is now, and nowhere when the phone no longer tells it', async () => {
  const app = await open({ open: '/pages/activity/index' })
  await app.go('/pages/activity/nearby-friends')
  await allow(app)
  await app.wait(3000)
  const lookedFrom = () => app.requests('GET', '/community/nearby-friends').at(-1)?.query.latitude
  const moved = holdPosition(app)
  await app.swipe('老陈', 0, 200)
  moved.find()
  await app.wait(300)
  expect(lookedFrom()).toBe('31.2')
  await app.back()
  await app.go('/pages/activity/nearby-friends')
  expect(lookedFrom()).toBe('31.2')

  const lost = holdPosition(app)
  await app.swipe('老陈', 0, 200)
  lost.fail()
  await app.wait(300)
  expect(app.find(GATE)).toBeTruthy()
})
