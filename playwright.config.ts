import { defineConfig, devices } from '@playwright/test'

import { findChromium } from './e2e/find-chromium.js'

const port = Number(process.env.ROADS_PORT ?? 4180)
/** A server that already runs; without it the roads build and serve the app themselves. */
const running = process.env.ROADS_URL
const baseURL = running ?? `http://localhost:${port}`
/** What the simulated Android phone asks before its first start is answered, but for the road that is about it. */
const privacyAgreed = { name: 'android-system:privacy-agreed', value: '"1"' }

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  reporter: 'list',
  timeout: 120_000,
  expect: { timeout: 20_000 },
  use: {
    ...devices['Pixel 7'],
    baseURL,
    storageState: { cookies: [], origins: [{ origin: new URL(baseURL).origin, localStorage: [privacyAgreed] }] },
    viewport: { width: 390, height: 844 },
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    trace: 'retain-on-failure',
    launchOptions: {
      executablePath: findChromium(),
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
  },
  webServer: running
    ? undefined
    : {
        command: `npx vite build --mode simulated --outDir dist-local --logLevel warn && npx vite preview --outDir dist-local --port ${port} --strictPort`,
        port,
        timeout: 180_000,
      },
})
