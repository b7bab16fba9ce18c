import { watchEffect, type App, type ComponentPublicInstance } from 'vue'

import { dropSecondTaps } from './browser/double-tap'
import { hideLostPictures } from './browser/images'
import { raiseAppError } from './browser/lifecycle'
import { takeWideDigits } from './browser/wide-digits'
import { phone } from './current'
import { bindBackKey } from './pages/back-key'
import { canOpen, entryAddress, followApp, reLaunch, setUpPages, topPage, type PageWatcher } from './pages/stack'
import type { PageFlags, PageLoader } from './pages/types'

const FIRST_LOOK = import.meta.env.PROD ? 2000 : 0
/** So long nothing is fetched ahead after a touch or a scroll: it would cost them frames. */
const REST = 500

let endFirstLook = () => {}
/** Resolves once the first page has had the line to itself: what nobody needs at once is fetched then. */
export const firstLookOver = new Promise<void>(resolve => (endFirstLook = resolve))

interface Pages {
  table: Record<string, PageFlags>
  /** Scripts of the pages that are built, by route. */
  loaders: Record<string, PageLoader>
  watch?: PageWatcher
  /** Told when the script of a page can't be fetched, with the addresses of the pages below. */
  onUnfetched?(url: string, below: string[]): void
  /** A page that the address names opens once this is over. */
  ready?: Promise<unknown>
}

/** Puts the app on the phone and opens its first page. */
export async function startPages(app: App, { ready, ...pages }: Pages) {
  setUpPages({
    ...pages,
    onFailure(error, where) {
      const report = app.config.errorHandler
      if (report && where) report(error, { $options: where.page.component } as ComponentPublicInstance, `${where.hook} hook`)
      else raiseAppError(error)
    },
  })
  const named = location.hash.slice(1)
  /** After a reload, the pages that lay below. */
  const below: string[] | undefined = history.state?.below
  app.mount('#app')
  bindBackKey()
  dropSecondTaps()
  takeWideDigits()
  hideLostPictures()
  nameWindow()
  phone.lifecycle.onShow(() => followApp(true))
  await openFirst(named, below, ready)
  setTimeout(() => {
    endFirstLook()
    if (import.meta.env.PROD && !savesData()) void preloadPages(Object.values(pages.loaders))
  }, FIRST_LOOK)
}

/** The page that the address names, else the app's own first one. */
async function openFirst(named: string, below?: string[], ready?: Promise<unknown>) {
  if (canOpen(named) && !named.startsWith(entryAddress())) {
    await ready
    const opened = await reLaunch(named, below).then(
      () => true,
      () => false,
    )
    if (opened) return
  }
  await reLaunch(entryAddress())
}

/** The browser's tab carries the title of the page on top. */
function nameWindow() {
  const name = document.title
  watchEffect(() => (document.title = topPage()?.title || name))
}

/** While the user rests on a page, the others are fetched one by one, so that a tap finds them there. */
async function preloadPages(loaders: PageLoader[]) {
  let touched = -REST
  const done = new AbortController()
  for (const event of ['pointerdown', 'scroll']) {
    addEventListener(event, () => (touched = performance.now()), { capture: true, passive: true, signal: done.signal })
  }
  for (const load of loaders) {
    while (performance.now() - touched < REST || !navigator.onLine) await new Promise(resolve => setTimeout(resolve, REST))
    await idle()
    // Without a network a tap fetches its page again, and tells when that fails.
    await load().catch(() => {})
  }
  done.abort()
}

/** iPhones don't say when they have nothing to do. */
const idle = () =>
  new Promise<unknown>(resolve => ('requestIdleCallback' in globalThis ? requestIdleCallback(resolve) : setTimeout(resolve, 50)))

const savesData = () => (navigator as { connection?: { saveData?: boolean } }).connection?.saveData === true

/** Loads the whole app anew, on this page with those below it. */
export function reloadApp(url: string, below: string[]) {
  // A new hash alone would open its page in the app that is about to go.
  history.replaceState({ ...history.state, below }, '', `#${url}`)
  location.reload()
}

/** Leaves the app for a page of the web, where nothing else can open it. */
export const leaveForWeb = (url: string) => location.assign(url)
