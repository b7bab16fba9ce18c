// `npm run bench`: the four figures of a production build, in Chromium with the processor slowed four times.
import { gzipSync } from 'node:zlib'

import { chromium } from '@playwright/test'
import { build, preview } from 'vite'

import { findChromium } from './find-chromium.js'

const PORT = 4190
const SLOWER = 4
const POSTS = 500

await build({ logLevel: 'warn' })
const server = await preview({ preview: { port: PORT, strictPort: true } })
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--disable-background-networking', '--disable-component-update'],
})
const page = await browser.newPage({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2, isMobile: true, hasTouch: true })
const devtools = await page.context().newCDPSession(page)

const rows = []
const report = (what, value, budget, unit) =>
  rows.push({ what, value: `${value} ${unit}`, budget: `${budget} ${unit}`, kept: value <= budget })
const top = route => page.locator(`[data-page="${route}"]:not([inert])`)

/** What the browser fetched as script until the first post was there, as a server would compress it. */
async function measureScript() {
  const scripts = []
  page.on('response', response => response.request().resourceType() === 'script' && scripts.push(response.body()))
  await page.goto(`http://localhost:${PORT}/`)
  await page.locator('article').first().waitFor()
  const bytes = (await Promise.all(scripts)).reduce((sum, body) => sum + gzipSync(body).length, 0)
  await page.getByRole('button', { name: '我知道了' }).tap()
  await page.waitForTimeout(500)
  report('compressed script before the home feed shows', Math.round(bytes / 1000), 130, 'KB')
}

/** From the tap until the page has been painted, by someone who has read for a few seconds. */
async function measureOpening() {
  await page.waitForTimeout(5000)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  const times = []
  for (let round = 0; round < 5; round += 1) {
    times.push(
      await page.evaluate(
        () =>
          new Promise(resolve => {
            const started = performance.now()
            const painted = () => {
              const shown = document.querySelector('[data-page="pages/login/index"]')?.textContent
              if (!shown) return requestAnimationFrame(painted)
              const { port1, port2 } = new MessageChannel()
              port1.onmessage = () => resolve(performance.now() - started)
              port2.postMessage(null)
            }
            requestAnimationFrame(painted)
            document.querySelector('.page:not([inert]) header button').click()
          }),
      ),
    )
    await page.waitForTimeout(400)
    await page.goBack()
    await top('pages/index/index').waitFor()
    await page.waitForTimeout(400)
  }
  report('a tapped page paints, first time', Math.round(times[0]), 100, 'ms')
  report('a tapped page paints, later', Math.round(Math.max(...times.slice(1))), 100, 'ms')
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
}

async function signIn() {
  await page.locator('.page:not([inert]) header button').first().tap()
  await page.getByText('使用账号密码登录').tap()
  await page.getByPlaceholder('请输入账号ID或手机号').fill('13800000001')
  await page.getByPlaceholder('请输入密码').fill('pawlyra123')
  await page.getByRole('button', { name: '登录', exact: true }).tap()
  await top('pages/index/index').waitFor()
}

/** People post photos. The sample pictures are drawings, and a browser opens each as a document of its own. */
async function showPhotos() {
  const camera = await browser.newPage({ viewport: { width: 1080, height: 1080 } })
  await camera.goto(`http://localhost:${PORT}/uploads/scenes/cat-3.svg`)
  const photo = await camera.screenshot({ type: 'jpeg', quality: 85 })
  await camera.close()
  await page.route('**/uploads/scenes/**', route => route.fulfill({ body: photo, contentType: 'image/jpeg' }))
}

async function measureScrolling() {
  await showPhotos()
  const scroller = top('pages/index/index').locator('.page__scroller')
  await scroller.evaluate(async (element, wanted) => {
    const count = () => element.querySelectorAll('article').length
    while (count() < wanted) {
      const before = count()
      element.scrollTop = element.scrollHeight
      for (let waited = 0; count() === before && waited < 5000; waited += 50) await new Promise(resolve => setTimeout(resolve, 50))
      if (count() === before) throw new Error(`the feed ended at ${before} posts`)
    }
    element.scrollTop = 0
  }, POSTS)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  await page.waitForTimeout(1500)
  const frames = await scroller.evaluate(
    element =>
      new Promise(resolve => {
        const times = []
        let last = performance.now()
        const step = now => {
          times.push(now - last)
          last = now
          element.scrollTop += 60
          if (times.length < 600) requestAnimationFrame(step)
          else resolve(times.slice(2))
        }
        requestAnimationFrame(step)
      }),
  )
  report(`longest frame while ${POSTS} posts scroll`, Math.round(Math.max(...frames)), 50, 'ms')
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
}

/** What stays on the heap after fifty pages have come and gone. */
async function measureMemory() {
  const used = async () => {
    for (let round = 0; round < 3; round += 1) await devtools.send('HeapProfiler.collectGarbage')
    const { usedSize } = await devtools.send('Runtime.getHeapUsage')
    return usedSize
  }
  const openAndClose = async times => {
    for (let round = 0; round < times; round += 1) {
      await page.evaluate(
        () => history.pushState(null, '', '#/pages/pet/add') ?? dispatchEvent(new PopStateEvent('popstate', { state: null })),
      )
      await page.waitForTimeout(60)
    }
  }
  await openAndClose(10)
  const before = await used()
  await openAndClose(50)
  report('memory left behind by fifty pages', Math.max(0, Math.round(((await used()) - before) / 1000)), 500, 'KB')
}

try {
  await measureScript()
  await measureOpening()
  await signIn()
  await measureScrolling()
  await measureMemory()
  console.table(rows)
} finally {
  await browser.close()
  await server.close()
}
process.exit(rows.every(({ kept }) => kept) ? 0 : 1)
