import { expect, it, vi } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'
import { normalizePhoneInput } from './phone-number'

type App = Awaited<ReturnType<typeof startApp>>

const SMS_PAGE = '/pages/login/index'
const store = async () => (await import('@/stores/auth')).useAuthStore()
const toast = () => document.querySelector('.page:not([inert]) [role="alert"]')
const puzzle = { captchaId: 'p1', bgImage: '', pieceImage: '', bgWidth: 670, pieceSize: 100, pieceY: 40 }

/** Its answer counts once the dialog has closed. */
async function answerDialog(app: App, choice: string) {
  await app.tap(choice)
  await app.wait(400)
}

async function askForCode(app: App, phone = '13800000001') {
  await app.type('请输入手机号', phone)
  await app.tap('继续')
  await answerDialog(app, '同意并继续')
}

/** Drags the slider this far, a px at a time. */
async function slide(app: App, px: number, down = 0) {
  const knob = app.find('滑块')
  const touch = (type: string, x: number) => {
    const event = new Event(type, { bubbles: true, cancelable: true })
    knob.dispatchEvent(Object.assign(event, { touches: type === 'touchend' ? [] : [{ clientX: 40 + x, clientY: 500 + (x && down) }] }))
  }
  touch('touchstart', 0)
  for (let x = 1; x <= px; x += 1) touch('touchmove', x)
  touch('touchend', px)
  await app.settle()
}

it.each([
  [' +86 138-0000 0001', '13800000001'],
  ['008613800000001', '13800000001'],
  ['8613800000001', '13800000001'],
  ['１３８０００００００１', '13800000001'],
  ['138000000019', '13800000001'],
  ['86138', '86138'],
  ['宠物', ''],
])('reads the phone number in "%s"', (typed, number) => expect(normalizePhoneInput(typed)).toBe(number))

it('sends a code only after consent, and signs in with it', async () => {
  const app = await startApp({ open: SMS_PAGE })
  app.phone.storage.set('invite_code', 'friend')
  await app.type('请输入手机号', '12800000001')
  await app.tap('继续')
  await app.type('请输入手机号', '+86 138 0000 0001')
  app.find('继续', 'button').click()
  await app.tapTwice('继续', '稍后再说')
  await app.wait(400)
  expect(app.sees('请确认已阅读'), 'a tap too quick to be meant for the dialog').toBe(true)
  await answerDialog(app, '稍后再说')
  expect(app.sees('请确认已阅读'), 'the same question twice').toBe(false)
  expect(app.requests('POST', '/user/login/sms/send')).toEqual([])
  await app.tap('继续')
  await answerDialog(app, '同意并继续')
  expect(app.requests('POST', '/user/login/sms/send')[0]?.body).toEqual({ phone: '13800000001' })
  expect(app.text()).toContain('已发送至 138****0001')
  expect(app.text()).toContain('60s后重发')
  await app.wait(59_000)
  expect(app.text()).toContain('1s后重发')
  await app.wait(1000)
  expect(app.text()).toContain('重新获取')

  app.answer('POST /user/login/sms/verify', () => refusal(400, 'INVALID_CODE', '验证码不正确'))
  const code = app.find('验证码', 'input')
  const keepsKeyboard = async (typed: string) => {
    code.focus()
    await app.type('验证码', typed)
    return document.activeElement === code
  }
  expect([await keepsKeyboard('24681'), await keepsKeyboard('246810'), await keepsKeyboard('24681')]).toEqual([true, false, true])
  await app.type('验证码', ' 24a68 10 9')
  expect(app.requests('POST', '/user/login/sms/verify')).toEqual([])
  await app.tap('完成登录')
  await answerDialog(app, '知道了')
  expect([toast()?.textContent, (app.find('验证码', 'input') as HTMLInputElement).value]).toEqual(['!验证码不正确', '246810'])

  app.answer('POST /user/login/sms/verify', () => undefined)
  await app.tap('完成登录')
  expect(app.requests('POST', '/user/login/sms/verify').map(({ body }) => body)).toEqual(
    Array(2).fill({ phone: '13800000001', code: '246810', invite_code: 'friend' }),
  )
  expect([(await store()).userInfo?.nickname, app.phone.storage.get('invite_code')]).toEqual(['艾米', undefined])
  await app.wait(600)
  expect(app.route()).toBe('pages/index/index')
})

it('asks for the puzzle until it is solved, then sends the code', async () => {
  const app = await startApp({ open: SMS_PAGE })
  app.answer('POST /user/login/sms/send', ({ body }) =>
    (body as { captchaToken?: string }).captchaToken === 'solved' ? {} : refusal(400, 'CAPTCHA_REQUIRED', '请先完成安全验证'),
  )
  app.answer('POST /captcha/generate', () => puzzle)
  await askForCode(app)
  expect({ 安全验证: app.sees('安全验证'), toast: toast() }).toEqual({ 安全验证: true, toast: null })

  await slide(app, 9)
  expect(app.requests('POST', '/captcha/verify')).toEqual([])
  app.answer('POST /captcha/verify', () => refusal(400, 'CAPTCHA_FAILED', '', { attemptsLeft: 2 }))
  await slide(app, 500, 3)
  const { x, trail } = app.requests('POST', '/captcha/verify')[0]!.body as { x: number; trail: number[][] }
  expect([x, trail.length, trail.slice(0, 2)]).toEqual([570, 400, [[0, 0, 0], [1, 3, 0]]]) // prettier-ignore
  expect({ '未对准缺口，请重试': app.sees('未对准缺口，请重试'), requests: app.requests('POST', '/captcha/generate').length }).toEqual({
    '未对准缺口，请重试': true,
    requests: 1,
  })

  app.answer('POST /captcha/verify', () => refusal(400, 'CAPTCHA_FAILED', '换一张试试', { attemptsLeft: 0 }))
  await slide(app, 100)
  expect({ 换一张试试: app.sees('换一张试试'), requests: app.requests('POST', '/captcha/generate').length }).toEqual({
    换一张试试: true,
    requests: 2,
  })

  let answer: (value: object) => void = () => {}
  app.answer('POST /captcha/verify', () => new Promise(resolve => (answer = resolve)))
  await slide(app, 100)
  await app.tap('关闭')
  answer({ captchaToken: 'solved' })
  await app.wait(400)
  expect(app.requests('POST', '/user/login/sms/send')).toHaveLength(1)

  await app.tap('继续')
  app.answer('POST /captcha/verify', () => ({ captchaToken: 'solved' }))
  await slide(app, 100)
  expect(app.text()).toContain('60s后重发')
})

it('offers another puzzle where one didn’t load or can’t be solved', async () => {
  const app = await startApp({
    open: SMS_PAGE,
    answers: {
      'POST /user/login/sms/send': () => refusal(400, 'CAPTCHA_INVALID'),
      'POST /captcha/generate': () => new Error('offline'),
      'POST /captcha/verify': () => refusal(400, 'CAPTCHA_FAILED', '', { attemptsLeft: 2 }),
    },
  })
  await askForCode(app)
  app.answer('POST /captcha/generate', () => puzzle)
  await app.tap('加载失败，点击重试')
  await slide(app, 100)
  app.answer('POST /captcha/generate', () => ({ ...puzzle, captchaId: 'p2' }))
  await app.tap('换一张拼图')
  await slide(app, 100)
  expect(app.requests('POST', '/captcha/verify').map(({ body }) => body)).toMatchObject([{ captchaId: 'p1' }, { captchaId: 'p2' }])
})

it('sends another code once the wait is over, and asks nobody who has ticked the agreement', async () => {
  const app = await startApp({ open: SMS_PAGE })
  for (const [name, type] of [
    ['《隐私政策》', 'privacy'],
    ['《用户服务协议》', 'service'],
  ] as const) {
    await app.tap(name)
    expect(app.modules.phone.topPage()).toMatchObject({ route: 'pages/doc/webview', query: { type } })
    await app.back()
  }
  await app.tap('我已阅读并同意')
  await app.type('请输入手机号', '13800000001')
  await app.tap('继续')
  await app.type('验证码', '1234')
  // The phone sleeps, and its timers with it.
  vi.setSystemTime(Date.now() + 59_000)
  await app.wait(1000)
  await app.tap('重新获取')
  expect(app.requests('POST', '/user/login/sms/send').map(({ body }) => body)).toEqual(Array(2).fill({ phone: '13800000001' }))
  expect([app.sees('60s后重发'), (app.find('验证码', 'input') as HTMLInputElement).value]).toEqual([true, ''])
})

it.each([
  ['60s后重发', '✓验证码已发送', () => ({})],
  ['45s后重发', '✓验证码已发送', () => ({ waitInterval: 45.7 })],
  ['13s后重发', '请 13 秒后再试', () => refusal(429, 'SMS_TOO_FREQUENT', '请 13 秒后再试', { waitSeconds: 12.2 })],
  ['继续', '!今天次数已用完', () => refusal(429, 'SMS_TOO_FREQUENT', '今天次数已用完')],
])('shows "%s" and says "%s"', async (shown, said, answer) => {
  const app = await startApp({ open: SMS_PAGE })
  app.answer('POST /user/login/sms/send', answer)
  await askForCode(app)
  expect({ [shown]: app.sees(shown), textContent: toast()?.textContent }).toEqual({ [shown]: true, textContent: said })
})

it('goes from one way to sign in to the other for the same account', async () => {
  const query = '?returnMode=account-switch&targetUserId=2&accountHint=138****0002'
  const app = await startApp({ open: SMS_PAGE + query })
  expect(app.sees('138****0002')).toBe(true)
  await app.tap('使用账号密码登录')
  expect([app.route(), app.modules.phone.openPages().length]).toEqual(['pages/login/account', 1])
  expect((app.find('请输入账号ID或手机号', 'input') as HTMLInputElement).value).toBe('2')
  await app.tap('手机登录')
  expect({ route: app.route(), '138****0002': app.sees('138****0002') }).toEqual({ route: 'pages/login/index', '138****0002': true })
})

it('adds an account from the list of accounts, and comes back to it with both', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/about/index' })
  await app.go('/pages/setting/index')
  await app.tap('切换账号')
  await app.wait(400)
  await app.tap('添加其他账号')
  await app.wait(400)
  await app.tap('使用账号密码登录')
  await app.type('请输入账号ID或手机号', '13800000002')
  await app.type('请输入密码', 'pawlyra123')
  await app.tap('登录', 'button')
  await app.wait(1500)
  expect(app.text()).toMatch(/老陈138\*{4}0002上次使用账号密码登录当前使用.*艾米/)
  await app.tap('切换', 'button')
  await app.wait(1500)
  expect([app.route(), (await store()).userInfo?.nickname]).toEqual(['pages/index/index', '艾米'])
})

it('signs in once by password, however often it is tapped, and leaves both sign-in pages', async () => {
  const app = await startApp({ open: '/pages/doc/webview?type=service' })
  await app.modules.phone.navigateTo(SMS_PAGE)
  await app.tap('使用账号密码登录')
  await app.tap('登录', 'button')
  expect(toast()?.textContent).toContain('请输入账号ID或手机号和密码')

  const failures: [code: string, data: object | null, text: string][] = [
    ['INVALID_IDENTIFIER', null, '请输入正确的账号ID或手机号'],
    ['INVALID_CREDENTIALS', null, '凭证无效'],
    ['LOGIN_TEMP_BLOCKED', { retryAfter: 30 }, '尝试过于频繁，请30秒后重试'],
    ['LOGIN_TEMP_BLOCKED', null, '尝试过于频繁，请稍后再试'],
    ['OTHER', null, '别的原因'],
  ]
  await app.type('请输入账号ID或手机号', ' 13800000001 ')
  await app.type('请输入密码', 'pawlyra123')
  for (const [code, data, text] of failures) {
    app.answer('POST /user/login/password', () => refusal(401, code, '别的原因', data))
    await app.tap('登录', 'button')
    expect(toast()?.textContent).toContain(text)
  }

  app.answer('POST /user/login/password', () => undefined)
  const before = app.requests('POST', '/user/login/password').length
  const button = app.find('登录', 'button')
  button.click()
  button.click()
  await app.settle()
  button.click()
  await app.wait(600)
  expect(app.requests('POST', '/user/login/password').slice(before)).toMatchObject([
    { body: { identifier: '13800000001', password: 'pawlyra123' } },
  ])
  expect([app.route(), (await store()).userInfo?.nickname]).toEqual(['pages/doc/webview', '艾米'])
})

it('sends a password as it was typed', async () => {
  const app = await startApp({ open: '/pages/login/account' })
  await app.type('请输入账号ID或手机号', ' 1 ')
  await app.type('请输入密码', ' my cat ')
  await app.tap('登录', 'button')
  expect(app.requests('POST', '/user/login/password').map(({ body }) => body)).toEqual([{ identifier: '1', password: ' my cat ' }])
})

it('leads to the page of a closed account without another word', async () => {
  const app = await startApp({ open: '/pages/login/account' })
  await app.type('请输入账号ID或手机号', '13800000009')
  await app.type('请输入密码', 'pawlyra123')
  await app.tap('登录', 'button')
  expect([app.route(), toast()]).toEqual(['pages/account/blocked', null])
})

it('asks for a sign-in once on a page that needs one', async () => {
  const app = await startApp({ open: '/pages/pet/index' })
  expect([app.route(), app.requests('GET', '/pets')]).toEqual(['pages/login/index', []])
  await app.back()
  expect(app.route()).toBe('pages/index/index')

  await app.modules.phone.navigateTo('/pages/pet/index')
  await app.settle()
  await askForCode(app, '13800000003')
  await app.type('验证码', '246810')
  await app.tap('完成登录')
  await app.wait(600)
  expect({ route: app.route(), 我的宠物: app.sees('我的宠物') }).toEqual({ route: 'pages/pet/index', 我的宠物: true })
})

it('asks a guest once after a reload, whatever lies below', async () => {
  const app = await startApp()
  await app.modules.stack.reLaunch('/pages/coupon/index', ['/pages/index/index', '/pages/address/index', '/pages/mall/index'])
  await app.settle()
  const routes = [app.route()]
  for (const _ of ['shop', 'home']) {
    await app.back()
    routes.push(app.route())
  }
  expect(routes).toEqual(['pages/login/index', 'pages/mall/index', 'pages/index/index'])

  // The sign-in was opened by the shop, which needs no user itself.
  const shop = await startApp()
  await shop.modules.stack.reLaunch('/pages/mall/index', ['/pages/index/index', '/pages/address/index'])
  await shop.go('/pages/login/index')
  await shop.back()
  await shop.back()
  expect(shop.route()).toBe('pages/index/index')
})

it('shows a page that waits below the sign-in to nobody else', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/pet/index' })
  const { name } = (await store()).petList[0]!
  expect(app.sees(name!)).toBe(true)
  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  await app.modules.phone.navigateTo(SMS_PAGE)
  app.answer('GET /pets', () => new Error('offline'))
  await askForCode(app, '13800000003')
  await app.type('验证码', '246810')
  await app.tap('完成登录')
  await app.wait(600)
  expect({ route: app.route(), [name!]: app.sees(name!) }).toEqual({ route: 'pages/pet/index', [name!]: false })
})
