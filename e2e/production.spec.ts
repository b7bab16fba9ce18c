import { readdirSync, readFileSync } from 'node:fs'

import { expect, test } from '@playwright/test'

import { runRelease } from './release'
import { signIn } from './signed-in'

const FOLDER = 'dist-release'

test.describe.configure({ mode: 'serial' })
test.use({ ignoreHTTPSErrors: true })

let release: Awaited<ReturnType<typeof runRelease>>
test.beforeAll(async () => (release = await runRelease(FOLDER)))
test.afterAll(() => release?.close())

test('a release leads from the launch page to a post, under a strict policy', async ({ page }) => {
  const refused: string[] = []
  page.on('console', message => /Content Security Policy|CORS/.test(message.text()) && refused.push(message.text()))
  await page.goto(release.address)
  await page.getByRole('button', { name: '我知道了' }).click()
  const post = page.getByRole('article').first()
  await expect(post.getByRole('button', { name: /^第 1 张图片/ }).locator('img')).toHaveJSProperty('complete', true)
  await expect(post).toBeVisible()
  expect(refused).toEqual([])
})

test('a chat has its pictures from the backend', async ({ page }) => {
  await signIn(page, '13800000001', release.address)
  await page.getByRole('button', { name: '我知道了' }).click()
  await page.goto(`${release.address}#/pages/im/chat?user_id=2`)
  const face = page.locator('[data-page="pages/im/chat"] img[src*="/uploads/people/"]')
  await expect.poll(() => face.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
})

test('an open app finds its way after a new release', async ({ page }) => {
  // On a machine without a network the browser says so, and the app would wait for one.
  await page.addInitScript(() => Object.defineProperty(navigator, 'onLine', { value: true }))
  await page.goto(release.address)
  await page.getByRole('button', { name: '我知道了' }).click()
  await page.route(/assets\/.*\.js/, route => route.fulfill({ status: 404 }))
  await page.getByText('登录后同步服务与提醒').click()
  await expect(page.getByRole('dialog', { name: '页面加载失败' })).toBeVisible()
  await page.unroute(/assets\/.*\.js/)
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(page.locator('[data-page="pages/login/index"]')).toBeVisible()
})

test('a production build holds no simulated phone and no sample data', () => {
  const scripts = readdirSync(`${FOLDER}/assets`)
    .filter(file => file.endsWith('.js'))
    .map(file => readFileSync(`${FOLDER}/assets/${file}`, 'utf8'))
  expect(scripts.length).toBeGreaterThan(0)
  for (const trace of ['phone-album', 'privacy-agreed', '从电脑选择', '退出应用', '13800000001'])
    expect(scripts.filter(script => script.includes(trace))).toEqual([])
})
