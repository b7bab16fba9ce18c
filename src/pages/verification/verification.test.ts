import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'
import { buildOcrError, formatDateTime, livenessFailureReasons, maskName, ocrFailureReasons, resolveValidityStatus } from './record'

const PAGE = '/pages/verification/index'
type App = Awaited<ReturnType<typeof startApp>>

async function choose(app: App, card: string, photo: string) {
  for (const step of [card, '从相册选择', photo, '完成']) {
    await app.tap(step)
    await app.wait(300)
  }
}

it('knows until when a card is valid', async () => {
  await startApp({ now: '2035-03-01T00:00:00' })
  const cases = [
    '2015.03.01-2035.03.01',
    '2015.03.01-2035.02.28',
    '2015年3月1日至2040年1月2日',
    '2015.03.01-长期',
    '2015.13.41',
    '见背面',
    ' ',
  ]
  expect(cases.map(period => resolveValidityStatus(period).text)).toEqual(['有效', '已过期', '有效', '有效', '待确认', '待确认', '--'])
})

it('finds words for a card that could not be read, and for a face that did not match', () => {
  const refused = buildOcrError(Object.assign(new Error('两张照片是同一面'), { data: { failed_side: 'back' } }))
  expect([refused.failedSide, ocrFailureReasons(refused)[0]]).toEqual(['back', '上传的两张照片可能是同一面证件'])
  expect(buildOcrError({ failedSide: 'left' })).toEqual({ message: '身份证识别失败，请稍后重试', failedSide: '' })
  expect(ocrFailureReasons({ message: '识别暂时失败', failedSide: 'back' })[0]).toBe('OCR 识别服务暂时不可用，请稍后重新上传')
  // No answer says nothing about the photos.
  for (const lost of [new Error('uploadFile:fail timeout'), { errMsg: 'request:fail' }])
    expect(ocrFailureReasons(buildOcrError(lost))[0]).toBe('OCR 识别服务暂时不可用，请稍后重新上传')
  expect(livenessFailureReasons('光线太暗；戴了口罩。不是本人。第四条')).toEqual(['光线太暗', '戴了口罩', '不是本人'])
  expect([livenessFailureReasons('。'), livenessFailureReasons(' ').length]).toEqual([['。'], 3])
  expect([maskName('陈'), maskName('欧阳小满'), maskName(), formatDateTime('某日T早上')]).toEqual(['陈 *', '欧 *', '', '某日 早上'])
})

it('reads both sides of the card, hands over to the face check and shows its result', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open: PAGE })
  await choose(app, '身份证正面', '照片 1')
  expect(app.seen('正面 · 已选择', '请先上传证件照片')).toEqual({ '正面 · 已选择': true, 请先上传证件照片: true })
  await choose(app, '身份证背面', '照片 1')
  expect(app.seen('证件背面识别失败', '背面 · 识别失败')).toEqual({ 证件背面识别失败: true, '背面 · 识别失败': true })

  await app.tap('知道了')
  await app.wait(300)
  await choose(app, '重新上传身份证背面', '照片 2')
  expect(app.seen('已识别身份信息，请核对', '310104199608160000')).toEqual({ '已识别身份信息，请核对': true, 310104199608160000: true })
  expect(JSON.stringify(app.phone.storage.get('verification:ui-snapshot:2'))).not.toContain('310104')

  const ticket = app.hold('POST /verification/bridge-ticket')
  await app.tap('核对无误，进入人脸认证')
  await app.tap('进入人脸认证')
  ticket.release()
  await app.settle()
  expect(app.route()).toBe('pages/verification/webview')
  expect(app.requests('POST', '/verification/bridge-ticket').length).toBe(1)

  const address = new URL(decodeURIComponent(app.modules.phone.topPage()!.query.url!))
  const { webSite } = await import('../../../backend/app/web-site')
  const form = new URLSearchParams({ ticket: address.searchParams.get('ticket')!, result: 'passed' })
  await webSite.request('/verify/h5', { method: 'POST', body: form })
  await app.go(PAGE)
  expect(app.seen('实名认证已完成', '周 *')).toEqual({ 实名认证已完成: true, '周 *': true })
  await app.go('/pages/setting/index')
  expect(app.sees('已认证')).toBe(true)
})

it('starts over after a refusal, also while the backend still holds it', async () => {
  const rejected = { verification: { status: 2, certify_id: '7', reject_reason: null } }
  const app = await startApp({ signedIn: '老陈', open: PAGE, answers: { 'GET /verification': () => rejected } })
  expect(app.sees('拍摄环境光线不足，面部特征不够清晰')).toBe(true)
  await app.tap('重新提交认证')
  await app.tap('《隐私政策》')
  await app.back()
  expect(app.sees('第 1 步：上传身份证正反面')).toBe(true)
})

it('says which check cannot be opened, and lets a lost record be asked for again', async () => {
  const app = await startApp({ signedIn: '老陈', open: PAGE, answers: { 'GET /verification': () => refusal(500, 'DOWN', '稍后再试') } })
  expect(app.seen('获取认证信息失败', '请先上传证件照片')).toEqual({ 获取认证信息失败: true, 请先上传证件照片: false })
  app.answer('GET /verification', () => ({ verification: { status: 0, certify_id: '7' } }))
  await app.tap('重新加载')
  await app.tap('进入人脸认证')
  expect(app.sees('暂无认证链接，请稍后重试')).toBe(true)
  await app.go('/pages/verification/webview?url=ftp%3A%2F%2Fa.example')
  expect(app.sees('仅支持 HTTP 或 HTTPS 页面地址')).toBe(true)
})

it('shows the pages of the web site and the check it has just handed over, and nothing else', async () => {
  const certify_url = 'http://check.example/face?id=7'
  const answers = { 'GET /verification': () => ({ verification: { status: 0, certify_url } }) }
  const app = await startApp({ signedIn: '老陈', open: PAGE, answers })
  const shown = () => document.querySelector('.page:not([inert]) iframe')
  const link = (url: string) => `/pages/verification/webview?url=${encodeURIComponent(url)}`
  const foreign = ['https://www.pawlyra.example@evil.example/', 'https://www.pawlyra.example.evil.example', 'http://www.pawlyra.example']
  for (const url of [...foreign, certify_url]) {
    await app.go(link(url))
    expect([url, app.sees('请返回上一页重新发起认证'), shown()]).toEqual([url, true, null])
    await app.back()
  }
  await app.go(link('https://www.pawlyra.example/verify/h5?ticket=1'))
  expect(shown()?.getAttribute('src')).toContain('/verify/h5?ticket=1')
  await app.back()

  const loaded = app.requests('HEAD').length
  const button = app.find('进入人脸认证', 'button')
  button.click()
  button.click()
  await app.settle()
  const check = shown() as HTMLIFrameElement
  expect([check.getAttribute('src'), check.allow, app.requests('HEAD').length]).toEqual([certify_url, 'camera *', loaded + 1])
  const done = { data: [{ action: 'goBack', from: 'aliyun-cert' }], origin: 'http://check.example' }
  window.dispatchEvent(Object.assign(new MessageEvent('message', done), { source: check.contentWindow }))
  await app.settle()
  expect(app.route()).toBe('pages/verification/index')
})

it('keeps the photos when the service could not look at them, and sends them again', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open: PAGE })
  const well = (_: unknown, own: () => Promise<Response>) => own()
  const [upload, ocr] = ['POST /verification/ocr/upload', 'POST /verification/ocr']
  await choose(app, '身份证正面', '照片 1')
  app.answer(upload, () => new Error('lost'))
  await choose(app, '身份证背面', '照片 2')
  app.answer(upload, well)
  const cases: [string, () => unknown][] = [
    [upload, () => new Response('<html>', { status: 502 })],
    [upload, () => new Response('<html>')],
    [ocr, () => new Response('<html>')],
  ]
  for (const [call, answer] of cases) {
    app.answer(call, answer)
    await app.tap('重新上传两张证件照')
    expect(app.sees('OCR 识别服务暂时不可用，请稍后重新上传')).toBe(true)
    app.answer(call, well)
  }
  await app.tap('重新上传两张证件照')
  expect(app.sees('已识别身份信息，请核对')).toBe(true)
})

it('takes a card without a number or a name for unread, and lays nothing of an earlier one under it', async () => {
  const earlier = { status: 0, real_name: '周航', birth: '1990-01-01', valid_period: '2000.01.01-2010.01.01' }
  const read = { verification: { status: 0 } as Record<string, unknown>, detected_id_number: '310104199608160000' }
  const answers = { 'GET /verification': () => ({ verification: earlier }), 'POST /verification/ocr': () => read }
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open: PAGE, answers })
  await choose(app, '身份证正面', '照片 1')
  await choose(app, '身份证背面', '照片 2')
  expect(app.seen('身份证识别失败，请稍后重试', '周航')).toEqual({ '身份证识别失败，请稍后重试': true, 周航: false })

  read.verification = { status: 0, real_name: '李沐' }
  await app.tap('重新上传两张证件照')
  await choose(app, '身份证正面', '照片 1')
  await choose(app, '身份证背面', '照片 2')
  expect(app.seen('李沐', '1990-01-01', '已过期')).toEqual({ 李沐: true, '1990-01-01': false, 已过期: false })
  await app.tap('《隐私政策》')
  await app.back()
  expect(app.seen('李沐', '1990-01-01', '已过期')).toEqual({ 李沐: true, '1990-01-01': false, 已过期: false })
})

it('reads a card after the access token has expired', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open: PAGE })
  const first = app.requests('GET', '/verification').at(-1)!.header.get('Authorization')
  await app.wait(20 * 60_000)
  await choose(app, '身份证正面', '照片 1')
  await choose(app, '身份证背面', '照片 2')
  expect(app.sees('已识别身份信息，请核对')).toBe(true)
  expect(app.requests('POST', '/verification/ocr/upload').at(-1)!.header.get('Authorization')).not.toBe(first)
})

it('reads a photo that was swapped while the one before was being read', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open: PAGE })
  await choose(app, '身份证正面', '照片 1')
  const ocr = app.hold('POST /verification/ocr')
  // The same photo twice: refused, but the user has chosen another one by then.
  await choose(app, '身份证背面', '照片 1')
  await ocr.arrived
  await choose(app, '重新选择身份证背面', '照片 2')
  expect(app.requests('POST', '/verification/ocr').length).toBe(1)
  ocr.release()
  await app.settle()
  expect(app.requests('POST', '/verification/ocr').length).toBe(2)
  expect(app.seen('已识别身份信息，请核对', '知道了', '两张照片是证件的同一面')).toEqual({
    '已识别身份信息，请核对': true,
    知道了: false,
    两张照片是证件的同一面: false,
  })

  const card = (real_name: string) => ({ verification: { status: 0, real_name }, detected_id_number: '310104199608160000' })
  let answer = () => {}
  app.answer('POST /verification/ocr', () => new Promise(resolve => (answer = () => resolve(card('周航')))))
  await choose(app, '重新选择身份证背面', '照片 3')
  app.answer('POST /verification/ocr', () => card('李沐'))
  await choose(app, '重新选择身份证背面', '照片 2')
  answer()
  await app.settle()
  expect(app.seen('周航', '李沐')).toEqual({ 周航: false, 李沐: true })
})

it('makes up no time for a verification but after the face check itself', async () => {
  const verified = { verification: { status: 1, real_name_masked: '周*' } }
  const app = await startApp({ signedIn: '老陈', open: PAGE, answers: { 'GET /verification': () => verified } })
  const time = () => app.find('认证时间', 'dt').nextElementSibling?.textContent
  expect(time()).toBe('--')

  app.answer('GET /verification', () => ({ verification: { status: 0, certify_id: '7' } }))
  app.answer('POST /verification/complete', () => verified)
  await app.go(PAGE)
  expect(time()).toBe('2026-03-10 10:00')
  app.answer('GET /verification', () => verified)
  await app.wait(3_600_000)
  await app.go(PAGE)
  expect(time()).toBe('2026-03-10 10:00')
})

it('reads each side from its own photo, and sends the number to the face check again when it failed', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open: PAGE })
  /** The photos that were read last, by their sides. */
  async function read() {
    const forms = app.requests('POST', '/verification/ocr/upload').map(({ body }) => body as FormData)
    const photos = forms.slice(-2).map(async form => [form.get('side'), await (form.get('file') as File).text()])
    return Object.fromEntries(await Promise.all(photos)) as { front: string; back: string }
  }
  await choose(app, '身份证正面', '照片 1')
  await choose(app, '身份证背面', '照片 1')
  await app.tap('知道了')
  await app.wait(300)
  const { front } = await read()
  await choose(app, '重新上传身份证背面', '照片 2')
  const second = await read()
  expect([second.front === front, second.back === front]).toEqual([true, false])
  const fact = (name: string) => app.find(name, 'dt').nextElementSibling?.textContent
  expect([fact('出生日期'), fact('证件有效期')]).toEqual(['1996-08-16', '有效'])

  // What was misread can be taken anew, and so can what is refused.
  await choose(app, '重新选择身份证正面', '照片 2')
  await app.tap('知道了')
  await app.wait(300)
  await choose(app, '重新选择身份证正面', '照片 3')
  const third = await read()
  expect([third.front === front, third.back === second.back]).toEqual([false, true])

  const call = 'POST /verification/bridge-ticket'
  app.answer(call, () => ({}))
  await app.tap('核对无误，进入人脸认证')
  expect({ told: app.sees('创建认证凭据失败'), route: app.route() }).toEqual({ told: true, route: 'pages/verification/index' })
  app.answer(call, () => undefined)
  await app.tap('核对无误，进入人脸认证')
  const number = { id_number: '310104199608160000' }
  expect(app.requests('POST', '/verification/bridge-ticket').map(({ body }) => body)).toEqual([number, number])
  // Nobody comes back to the photos of the card.
  expect(app.modules.phone.openPages().map(({ route }) => route)).toEqual(['pages/verification/webview'])
})

it('forgets who the user is when they begin anew after a refusal', async () => {
  const refused = { status: 2, real_name: '周航', birth: '1996-08-16' }
  const answers = { 'GET /verification': () => ({ verification: refused }) }
  const app = await startApp({ signedIn: '老陈', open: '/pages/setting/index', answers })
  const kept = () => app.phone.storage.get('verification:ui-snapshot:2')
  // An earlier version kept the number as well.
  app.phone.storage.set('verification:ui-snapshot:2', { id_number: '310104199608160000', valid_period: '长期' })
  await app.go(PAGE)
  expect(kept()).toEqual({ real_name: '周航', birth: '1996-08-16', valid_period: '长期', verified_at: '' })

  await app.tap('联系客服', 'footer button')
  expect(app.route()).toBe('pages/im/chat')
  let arrive = () => {}
  app.answer('GET /verification', () => new Promise(resolve => (arrive = () => resolve({ verification: refused }))))
  await app.back()
  await app.tap('重新提交认证')
  arrive()
  await app.settle()
  expect([app.sees('第 1 步：上传身份证正反面'), kept()]).toEqual([true, undefined])
})

it('keeps nothing of a card whose photos were given up', async () => {
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open: PAGE })
  const kept = () => JSON.stringify(app.phone.storage.get('verification:ui-snapshot:2'))
  await choose(app, '身份证正面', '照片 1')
  await choose(app, '身份证背面', '照片 2')
  expect(kept()).toContain('1996-08-16')
  let refuse = () => {}
  const refused = new Promise(resolve => (refuse = () => resolve(refusal(400, 'UNREADABLE', '看不清楚'))))
  app.answer('POST /verification/ocr', () => refused)
  await choose(app, '重新选择身份证背面', '照片 3')
  // The card of the photo before is nobody's to confirm.
  expect(app.seen('核对无误，进入人脸认证', '310104199608160000')).toEqual({ '核对无误，进入人脸认证': false, '310104199608160000': false })
  refuse()
  await app.settle()
  await app.tap('知道了')
  await app.wait(300)
  await app.tap('重新上传两张证件照')
  expect(kept()).not.toContain('1996-08-16')
})

it('goes on with a face check that has no result yet, until the check itself says it is over', async () => {
  const certify_url = 'http://check.example/face?id=7'
  const answers = {
    'GET /verification': () => ({ verification: { status: 0, certify_id: '7', certify_url } }),
    'POST /verification/complete': () => ({ verification: { status: 0 } }),
  }
  const app = await startApp({ signedIn: '老陈', open: PAGE, answers })
  await app.tap('进入人脸认证')
  const check = document.querySelector<HTMLIFrameElement>('.page:not([inert]) iframe')!
  expect(check.getAttribute('src')).toBe(certify_url)
  const post = async (data: unknown) => {
    window.dispatchEvent(
      Object.assign(new MessageEvent('message', { data, origin: 'http://check.example' }), { source: check.contentWindow }),
    )
    await app.settle()
  }
  await post([{ action: 'ready', from: 'aliyun-cert' }])
  expect(app.route()).toBe('pages/verification/webview')
})
