import { expect, test } from '@playwright/test'

import { openPage, signIn, top } from './signed-in'

/** Its calls alone: the scripts of `src/utils/api` have a path like theirs. */
const BACKEND = /^https?:\/\/[^/]+\/api\//

test('a share link opens its page above home', async ({ page }) => {
  const link = { status: 'success', data: { appPath: 'pages/pet/invite-accept?code=a1b2c3' } }
  await page.route('**/api/share-links/Xy_9ab', route => route.fulfill({ json: link }))
  await page.goto('/?share_code=Xy_9ab')
  await expect(top(page, 'pages/pet/invite-accept')).toBeVisible()
  await page.goBack()
  await expect(top(page, 'pages/index/index')).toBeVisible()

  await page.reload()
  await expect(top(page, 'pages/index/index')).toBeVisible()
  await expect(page).not.toHaveURL(/share_code/)
})

test('without a network the app says so, and opens once there is one', async ({ page }) => {
  await page.route(BACKEND, route => route.abort())
  await page.goto('/')
  await page.getByRole('button', { name: '点击刷新' }).click()
  await expect(page.getByRole('heading', { name: '网络不可用' })).toBeVisible()
  await page.unroute(BACKEND)
  await page.getByRole('button', { name: '去设置' }).click()
  await page.getByRole('button', { name: '返回应用' }).click()
  await expect(top(page, 'pages/index/index')).toBeVisible()
})

test('the keyboard alone leads through shortcuts and pages, and back to where it was', async ({ page }) => {
  await page.goto('/')
  await expect(page.getByRole('dialog')).toBeFocused()
  await page.keyboard.press('Escape')
  const shortcuts = page.getByRole('button', { name: '快速' })
  await shortcuts.focus()
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '宠物相册' }).press('Enter')
  await expect(top(page, 'pages/login/index')).toBeVisible()
  await page.goBack()
  await expect(shortcuts).toBeFocused()
})

test('back right after a tap takes the tap back', async ({ page }) => {
  await page.goto('/')
  await page.getByRole('button', { name: '我知道了' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.route(/\.(js|vue)\b/, route => new Promise(resolve => setTimeout(resolve, 400)).then(() => route.continue()))
  await page.getByText('登录后同步服务与提醒').click()
  await page.goBack()
  await page.waitForTimeout(800)
  await expect(top(page, 'pages/index/index')).toBeVisible()
})

test('each press of back closes one page, whatever a web page did in its frame', async ({ page }) => {
  await page.route('**/pet-user.html*', route => route.fulfill({ contentType: 'text/html', body: '<a href="?2">2</a> <a href="#3">3</a>' }))
  await page.goto('/')
  await page.getByRole('button', { name: '我知道了' }).click()
  await page.getByText('登录后同步服务与提醒').click()
  await page.getByRole('button', { name: '《用户服务协议》' }).click()
  for (const link of ['2', '3']) {
    await page.frameLocator('iframe').getByText(link).click()
    await page.waitForTimeout(500)
  }
  // The browser's own button passes over what was added since the last touch; `goBack` doesn't, and `expect` counts as a touch.
  const browser = await page.context().newCDPSession(page)
  for (let press = 0; press < 2; press++) {
    await browser.send('Input.dispatchMouseEvent', { type: 'mouseReleased', button: 'back', x: 0, y: 0 })
    await page.waitForTimeout(500)
  }
  await expect(top(page, 'pages/index/index')).toBeVisible()
})

test('back that only asks whether to leave never leaves the app, however often it is pressed', async ({ page }) => {
  await signIn(page, '13800000002')
  await openPage(page, '/pages/community/publish')
  const text = top(page, 'pages/community/publish').getByRole('textbox').first()
  await text.click()
  await text.fill('面包今天学会了握手')
  // Nothing else in between: it would count as a touch.
  for (let press = 0; press < 8; press++) {
    await page.goBack()
    await page.waitForTimeout(500)
  }
  await expect(text).toHaveValue('面包今天学会了握手')
})

test('after a reload or a changed address back leads to the page before', async ({ page }) => {
  await page.goto('/')
  await page.getByRole('button', { name: '我知道了' }).click()
  await page.getByText('登录后同步服务与提醒').click()
  await expect(page).toHaveURL(/login/)
  await page.reload()
  await page.getByRole('button', { name: '使用账号密码登录' }).click()
  await top(page, 'pages/login/account').getByRole('button', { name: '返回' }).click()
  await expect(top(page, 'pages/login/index')).toBeVisible()
  await page.getByRole('button', { name: '使用账号密码登录' }).click()
  await expect(page).toHaveURL(/account/)
  await page.reload()
  await top(page, 'pages/login/account').getByRole('button', { name: '返回' }).click()
  await expect(top(page, 'pages/login/index')).toBeVisible()
  await page.goBack()
  await expect(top(page, 'pages/index/index')).toBeVisible()

  await page.goto('/#/pages/about/index')
  await expect(top(page, 'pages/about/index')).toBeVisible()
  await page.goBack()
  await expect(top(page, 'pages/index/index')).toBeVisible()
  await expect(page).toHaveURL(/index\/index/)

  await page.goto('/#/pages/address/index')
  await expect(top(page, 'pages/login/index')).toBeVisible()
  await page.reload()
  await expect(top(page, 'pages/login/index')).toBeVisible()
  await page.goBack()
  await expect(top(page, 'pages/index/index')).toBeVisible()
})

test.describe('the first start of an Android phone', () => {
  test.use({ storageState: { cookies: [], origins: [] } })

  test('opens only after consent, and asks once', async ({ page }) => {
    await page.goto('/')
    await page.getByRole('button', { name: '不同意' }).click()
    await page.getByRole('button', { name: '退出应用' }).click()
    await page.getByRole('button', { name: 'Pawlyra' }).click()
    await page.getByRole('button', { name: '同意', exact: true }).click()
    await expect(top(page, 'pages/index/index')).toBeVisible()
    await page.goto('/?phone=android')
    await expect(top(page, 'pages/index/index')).toBeVisible()
  })
})
