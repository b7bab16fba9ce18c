import { expect, it, vi } from 'vitest'

import { startApp } from '../../../test/start-app'

const SITE = 'https://www.pawlyra.example'
const address = (url: string, auth = '0') =>
  `/pages/web/trusted?url=${encodeURIComponent(url)}&title=${encodeURIComponent('协议签署')}&auth=${auth}`
const shown = () => document.querySelector('iframe')?.src ?? ''

/** The page in the frame says something to the app. */
async function post(app: Awaited<ReturnType<typeof startApp>>, data: unknown, origin = new URL(shown()).origin) {
  const source = document.querySelector('iframe')!.contentWindow
  window.dispatchEvent(Object.assign(new MessageEvent('message', { data, origin }), { source }))
  await app.settle()
}

it('signs the user in with a ticket before the fragment', async () => {
  const app = await startApp({ signedIn: '艾米', open: address(`${SITE}/agreement/sign?instanceId=1#end`, 'ON') })
  await app.settle()
  expect(app.requests('POST', '/webview-auth/ticket')[0]?.body).toEqual({ targetUrl: `${SITE}/agreement/sign?instanceId=1#end` })
  expect(shown()).toMatch(/\?instanceId=1&ticket=[\w%-]+#end$/)
})

it('tries again where the ticket was lost on the way', async () => {
  const lost = () => new Error('offline')
  const app = await startApp({ signedIn: '艾米', open: address(SITE, '1'), answers: { 'POST /webview-auth/ticket': lost } })
  expect(app.sees('获取网页登录态失败')).toBe(true)
  app.answer('POST /webview-auth/ticket', (_, own) => own())
  await app.tap('重新加载')
  expect(shown()).toContain('ticket=')
})

it('asks a guest to sign in once', async () => {
  const app = await startApp({ open: address(SITE, '1') })
  expect(app.route()).toBe('pages/login/index')
  await app.back()
  await app.settle()
  expect({ route: app.route(), ...app.seen('登录后即可查看此页面') }).toEqual({ route: 'pages/web/trusted', 登录后即可查看此页面: true })
})

it('opens the page once its guest has signed in', async () => {
  const app = await startApp({ open: address(SITE, '1') })
  await app.signInAnew('13800000001')
  expect([app.route(), app.requests('POST', '/webview-auth/ticket').length]).toEqual(['pages/web/trusted', 1])
  expect(shown()).toContain('ticket=')
})

it('opens no address of others', async () => {
  const app = await startApp({ open: address('http://www.pawlyra.example') })
  expect({ ...app.seen('仅支持 HTTPS 页面地址'), shown: shown() }).toEqual({ '仅支持 HTTPS 页面地址': true, shown: '' })
})

it('obeys only messages of trusted pages', async () => {
  const app = await startApp({ signedIn: '艾米', open: address(SITE) })
  await post(app, { action: 'closeAgreement' }, 'https://evil.example')
  expect(app.route()).toBe('pages/web/trusted')
  await post(app, [{ action: 'saveAgreementImage', imageUrls: [], imageUrl: 'x' }])
  expect(app.sees('缺少可保存的合同图片')).toBe(true)
  await post(app, { action: 'closeAgreement' })
  expect(app.route()).toBe('pages/index/index')
})

it('saves every picture of a contract, says when one is missing, and opens the agreement that was meant', async () => {
  const app = await startApp({ signedIn: '艾米', open: address(SITE) })
  const saveToAlbum = vi.spyOn(app.phone.images, 'saveToAlbum').mockResolvedValue()
  const save = () => post(app, { action: 'saveAgreementImage', imageUrls: ['/contract/1.png', '/contract/2.png'] })
  for (const page of [1, 2]) app.answer(`GET /contract/${page}.png`, () => new Response('picture'))
  await save()
  expect([saveToAlbum.mock.calls.length, app.sees('已保存 2 张图片')]).toEqual([2, true])
  app.answer('GET /contract/2.png', () => new Response('', { status: 404 }))
  await save()
  expect(app.seen('下载合同图片失败', '已保存')).toEqual({ 下载合同图片失败: true, 已保存: false })

  await post(app, { action: 'openAgreementDetail', instanceId: 7002 })
  expect(app.modules.phone.topPage()).toMatchObject({ route: 'pages/agreement/detail', query: { id: '7002' } })
})
