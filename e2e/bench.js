// `npm run bench`: how fast a production build is, in Chromium with the processor slowed four times.
import { gzipSync } from 'node:zlib'

import { chromium } from '@playwright/test'
import { build, preview } from 'vite'

import { watchScroll, watchTap } from './bench-frames.js'
import { heldBytes } from './bench-heap.js'
import { findChromium } from './find-chromium.js'

const PORT = Number(process.env.BENCH_PORT ?? 4190)
const APP = `http://localhost:${PORT}`
const SLOWER = 4
const POSTS = 500
const ROUNDS = 3
const OPENINGS = 3
const HOME = 'pages/index/index'
const ALBUM = 'pages/pet/album'
const TALK = 'pages/im/chat'

/**
 * People post photos, and show themselves on one, here so many px wide. The sample pictures are drawings, and a browser
 * opens each as a document of its own.
 */
const PHOTO_WIDTHS = { '/uploads/scenes': 1080, '/uploads/people': 240 }
const photos = new Map()
const servePhotos = {
  name: 'photos',
  enforce: 'pre',
  configurePreviewServer({ middlewares }) {
    for (const folder of Object.keys(PHOTO_WIDTHS)) {
      middlewares.use(folder, (_request, response, next) => {
        if (!photos.has(folder)) return next()
        response.writeHead(200, { 'Content-Type': 'image/jpeg', 'Cache-Control': 'max-age=3600' }).end(photos.get(folder))
      })
    }
  },
}

process.env.VITE_BACKEND_URL ??= '/'
await build({ logLevel: 'warn' })
const server = await preview({ plugins: [servePhotos], preview: { port: PORT, strictPort: true } })
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--disable-background-networking', '--disable-component-update'],
})
const page = await browser.newPage({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true })
const devtools = await page.context().newCDPSession(page)
const slowDown = rate => devtools.send('Emulation.setCPUThrottlingRate', { rate })

const pageAt = route => page.locator(`[data-page="${route}"]`)
const shortcuts = pageAt(HOME).getByRole('button', { name: '快速' })
const routeOf = path => path.split('?')[0].slice(1)

const rows = []
const median = values => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]

function report(what, unit, values, budget, value = median(values)) {
  const text = number => `${Math.round(number)} ${unit}`
  const row = { what, value: text(value), worst: text(Math.max(...values)) }
  rows.push(budget ? { ...row, budget: text(budget), kept: Math.round(value) <= budget } : row)
}

async function takePhotos() {
  const camera = await browser.newPage()
  await camera.goto(`${APP}/uploads/scenes/cat-3.svg`)
  for (const [folder, side] of Object.entries(PHOTO_WIDTHS)) {
    await camera.setViewportSize({ width: side, height: side })
    photos.set(folder, await camera.screenshot({ type: 'jpeg', quality: 85 }))
  }
  await camera.close()
}

/** What the browser fetched as script until the first post was there, as a server would compress it. */
async function measureScript() {
  const scripts = []
  const collect = response => response.request().resourceType() === 'script' && scripts.push(response.body())
  page.on('response', collect)
  await page.goto(APP)
  await page.locator('article').first().waitFor()
  page.off('response', collect)
  const bytes = (await Promise.all(scripts)).reduce((sum, body) => sum + gzipSync(body).length, 0)
  report('compressed script before the first post shows', 'KB', [bytes / 1000], 130)
  await page.getByRole('button', { name: '我知道了' }).tap()
}

/** Starts the app anew, with a feed of one page. */
async function signIn(phone = '13800000001') {
  await page.goto('about:blank')
  await page.goto(`${APP}/#/pages/login/account`)
  await page.getByPlaceholder('请输入账号ID或手机号').fill(phone)
  await page.getByPlaceholder('请输入密码').fill('pawlyra123')
  await page.getByRole('button', { name: '登录', exact: true }).tap()
  await pageAt(HOME).locator('article').first().waitFor()
  await page.waitForTimeout(2000)
}

let postsLoaded = 0
page.on('response', response => {
  const { pathname, searchParams } = new URL(response.url())
  if (pathname === '/api/community/posts') postsLoaded = searchParams.get('page') * searchParams.get('limit')
})

const endWatch = watch => watch.evaluate(seen => Object.assign(seen, { over: true }))

/** Where a thumb touches the screen on its way, in px from the top. */
const UP = [700, 650, 550, 450, 350, 250, 150]
const DOWN = [250, 300, 400, 500, 600, 700]

/** Flicks through a page as a thumb in a hurry does: the page runs on by itself, and is caught before it rests. */
async function flick([start, ...moves]) {
  const touch = (type, ...ys) => devtools.send('Input.dispatchTouchEvent', { type, touchPoints: ys.map(y => ({ x: 195, y })) })
  await touch('touchStart', start)
  for (const y of moves) {
    await touch('touchMove', y)
    await page.waitForTimeout(8)
  }
  await touch('touchEnd')
  await page.waitForTimeout(500)
}

/** Hurries through the feed, which loads on the way, and answers its frames. */
async function scrollFeed() {
  const watch = await page.evaluateHandle(watchScroll, HOME)
  for (let flicks = 0; !(postsLoaded >= POSTS); flicks += 1) {
    if (flicks > 600) throw new Error(`the feed ended at ${postsLoaded} posts`)
    await flick(UP)
  }
  await page.waitForTimeout(3000)
  return (await endWatch(watch)).frames
}

async function tap(button, route) {
  await page.waitForTimeout(1000)
  const { x, y, width, height } = await button.boundingBox()
  const watch = await page.evaluateHandle(watchTap, route)
  await page.waitForTimeout(300)
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  // Asking the page any sooner would take some of its time.
  await page.waitForTimeout(1500)
  await page.waitForFunction(seen => seen.opened, watch)
  return endWatch(watch)
}

/** A garbage collection or a busy machine stops a scroll anywhere; what the app is slow at stops every scroll at the same posts. */
function longestRepeated(scrolls) {
  const longestNear = (place, frames) => Math.max(0, ...frames.map(({ time, at }) => (Math.abs(at - place) < 2000 ? time : 0)))
  return Math.max(...scrolls[0].map(({ at }) => Math.min(...scrolls.map(frames => longestNear(at, frames)))))
}

async function measureReading() {
  const scrolls = []
  const there = []
  const back = []
  for (let round = 0; round < ROUNDS; round += 1) {
    await signIn()
    await slowDown(SLOWER)
    scrolls.push(await scrollFeed())
    for (let opening = 0; opening < OPENINGS; opening += 1) {
      await shortcuts.tap()
      there.push(await tap(pageAt(HOME).getByRole('button', { name: '宠物相册' }), ALBUM))
      back.push(await tap(pageAt(ALBUM).getByRole('button', { name: '返回' }), HOME))
    }
    await slowDown(1)
  }
  const longest = scrolls.map(frames => Math.max(...frames.map(({ time }) => time)))
  report(`longest frame that repeats while ${POSTS} posts load and scroll`, 'ms', longest, 50, longestRepeated(scrolls))
  const times = ways => ways.map(({ opened }) => opened)
  const frames = ways => ways.map(({ longest }) => longest)
  report(`from a tap above ${POSTS} posts to the header of an album, its photos still to come`, 'ms', times(there), 100)
  report('from a tap on "back" to the posts', 'ms', times(back), 100)
  report('longest frame on the way to the album', 'ms', frames(there))
  report('longest frame on the way back', 'ms', frames(back))
}

/** Reads back through a talk of 5,000 messages, which loads on the way. Its owner shares it with nobody else here. */
async function measureTalk() {
  const longest = []
  for (let round = 0; round < ROUNDS; round += 1) {
    await signIn('13800000004')
    await pageAt(HOME).getByRole('button', { name: '消息' }).tap()
    await pageAt('pages/im/index')
      .getByRole('button', { name: /橘子汽水/ })
      .tap()
    await pageAt(TALK).locator('.bubble').first().waitFor()
    await page.waitForTimeout(1000)
    await slowDown(SLOWER)
    const watch = await page.evaluateHandle(watchScroll, TALK)
    for (let flicks = 0; flicks < 30; flicks += 1) await flick(DOWN)
    longest.push(Math.max(...(await endWatch(watch)).frames.map(({ time }) => time)))
    await slowDown(1)
  }
  report('longest frame while a long talk is read back', 'ms', longest, 50, Math.min(...longest))
}

const PETS = [1005, 1006, 1007, 1010]
const PHOTOS = Array.from({ length: 23 }, (_, index) => 20_001 + index)
const INVITATIONS = ['bunny-1', 'joined-1', 'expired-1', 'revoked-1']
/** The sample user owns these photos and the first three pets, and helps with the fourth. */
const PAGES = [
  '/pages/login/index',
  '/pages/login/account',
  '/pages/account/blocked',
  '/pages/pet/virtual',
  '/pages/pet/virtual-adopt',
  '/pages/pet/add',
  '/pages/pet/index',
  '/pages/pet/index?select=true',
  ...PETS.slice(0, 3).map(id => `/pages/pet/edit?id=${id}`),
  ...PETS.map(id => `/pages/pet/detail?id=${id}`),
  ...PETS.map(id => `/pages/pet/album?petId=${id}`),
  ...PETS.map(id => `/pages/pet/collaborators?petId=${id}`),
  ...INVITATIONS.map(code => `/pages/pet/invite-accept?code=${code}`),
  ...PHOTOS.map(id => `/pages/pet/album-preview?id=${id}`),
]

/** Each page is opened from the home page's shortcuts, which the backend chooses. */
async function openAndLeave(paths) {
  for (const path of paths) {
    await shortcuts.tap()
    await page.getByRole('button', { name: path, exact: true }).tap()
    await pageAt(routeOf(path)).waitFor()
    await page.waitForTimeout(300)
    await page.goBack()
    await pageAt(routeOf(path)).waitFor({ state: 'detached' })
  }
  await page.waitForTimeout(2000)
}

async function measureMemory() {
  const actions = PAGES.map(path => ({ id: path, title: path, action_type: 'page', action_value: path }))
  await page.route('**/api/quick-actions', route => route.fulfill({ json: { success: true, code: 'OK', data: { actions } } }))
  await signIn()
  // The script of a page stays, so each kind has been open before.
  await openAndLeave(new Map(PAGES.map(path => [routeOf(path), path])).values())
  const before = await heldBytes(devtools)
  await openAndLeave(PAGES)
  const left = (await heldBytes(devtools)) - before
  report(`memory left behind by ${PAGES.length} different pages`, 'KB', [Math.max(0, left / 1000)], 500)
}

try {
  await takePhotos()
  await measureScript()
  await measureReading()
  await measureTalk()
  await measureMemory()
  console.table(rows)
} finally {
  await browser.close()
  await server.close()
}
process.exit(rows.every(({ kept }) => kept !== false) ? 0 : 1)
