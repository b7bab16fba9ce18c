import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

const SITE = 'https://www.pawlyra.example'
const address = (url: string, auth = '0') =>
  `/pages/web/trusted?url=${encodeURIComponent(url)}&title=${encodeURIComponent('协议签署')}&auth=${auth}`
const shown = () => document.querySelector('iframe')?.src ?? ''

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

it('opens no address of others', async () => {
  const app = await startApp({ open: address('http://www.pawlyra.example') })
  expect({ ...app.seen('仅支持 HTTPS 页面地址'), shown: shown() }).toEqual({ '仅支持 HTTPS 页面地址': true, shown: '' })
})

it('obeys only messages of trusted pages', async () => {
  const app = await startApp({ signedIn: '艾米', open: address(SITE) })
  const view = document.querySelector('iframe')!
  const post = async (origin: string, data: unknown) => {
    window.dispatchEvent(Object.assign(new MessageEvent('message', { data, origin }), { source: view.contentWindow }))
    await app.settle()
  }
  await post('https://evil.example', { action: 'closeAgreement' })
  expect(app.route()).toBe('pages/web/trusted')
  const own = new URL(view.src).origin
  await post(own, [{ action: 'saveAgreementImage', imageUrls: [], imageUrl: 'x' }])
  expect(app.sees('缺少可保存的合同图片')).toBe(true)
  await post(own, { action: 'closeAgreement' })
  expect(app.route()).toBe('pages/index/index')
})
