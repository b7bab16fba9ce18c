import { vi } from 'vitest'
import { createApp, type Component } from 'vue'

import { PageStack, reLaunch, startPages, usePhone } from '@/phone'
import { browserPhone } from '@/phone/browser'

const happyWindow = window as unknown as { happyDOM: { setViewport(size: { width: number; height: number }): void } }
const pages: Record<string, Component> = {}
let started = false

async function start(routes: string[]) {
  started = true
  happyWindow.happyDOM.setViewport({ width: 375, height: 667 })
  document.body.innerHTML = '<div id="phone"><div id="app"></div></div>'
  usePhone(browserPhone())
  await startPages(createApp(PageStack), {
    table: Object.fromEntries(routes.map(route => [route, { entry: route === 'pages/test' }])),
    loaders: Object.fromEntries(routes.map(route => [route, async () => ({ default: pages[route]! })])),
  })
}

/** A page of the test's own on a phone, without the rest of the app; "/pages/next" is there to be opened from it. */
export async function showPage(page: Component, next: Component = page) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  Object.assign(pages, { 'pages/test': page, 'pages/next': next })
  await (started ? reLaunch('/pages/test') : start(Object.keys(pages)))

  /** Lets the time pass, and everything happen that follows. */
  async function wait(ms = 0) {
    await vi.advanceTimersByTimeAsync(ms)
    await vi.dynamicImportSettled()
    for (let turn = 0; turn < 4; turn += 1) await new Promise(resolve => setImmediate(resolve))
  }
  await wait()

  const top = () => document.querySelector<HTMLElement>('.page:not([inert])')!
  const find = (selector: string) => top().querySelector<HTMLElement>(selector)

  return {
    wait,
    /** All that can be read on the page. */
    text: () => top().textContent,
    find,
    async tap(text: string) {
      const named = (button: Element) => (button.getAttribute('aria-label') ?? button.textContent?.trim()) === text
      const button = [...top().querySelectorAll('button')].findLast(named)
      if (!button) throw new Error(`no button "${text}" on the page: ${top().textContent}`)
      button.click()
      await wait()
    },
    async press(key: string) {
      ;(document.activeElement ?? document.body).dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
      await wait()
    },
  }
}
