import type { App } from 'vue'

import { raiseAppError } from './browser/lifecycle'
import { phone } from './current'
import { bindBackKey } from './pages/back-key'
import { canOpen, entryAddress, hide, reLaunch, setUpPages, show, topPage, type PageWatcher } from './pages/stack'
import type { PageFlags, PageLoader } from './pages/types'

const FIRST_LOOK = 2000

interface Pages {
  table: Record<string, PageFlags>
  /** Scripts of the pages that are built, by route. */
  loaders: Record<string, PageLoader>
  watch?: PageWatcher
  /** A page that the address names opens once this is over. */
  ready?: Promise<unknown>
}

/** Puts the app on the phone and opens its first page. */
export async function startPages(app: App, { ready, ...pages }: Pages) {
  setUpPages({ ...pages, onFailure: raiseAppError })
  const named = location.hash.slice(1)
  app.mount('#app')
  bindBackKey()
  followApp()
  const direct = canOpen(named) && !named.startsWith(entryAddress())
  if (direct) await ready
  await reLaunch(direct ? named : entryAddress())
  if (import.meta.env.PROD) setTimeout(preloadPages, FIRST_LOOK, Object.values(pages.loaders))
}

/** While the user reads the first page, the others are fetched one by one, so that a tap finds them there. */
function preloadPages(left: PageLoader[]) {
  const [next, ...rest] = left
  if (!next || !('requestIdleCallback' in globalThis)) return
  requestIdleCallback(
    () =>
      void next().then(
        () => preloadPages(rest),
        () => {},
      ),
  )
}

/** The page on top is out of sight while the user is in another app. */
function followApp() {
  const whenOpen = (run: typeof show) => () => {
    const top = topPage()
    if (top) run(top)
  }
  phone.lifecycle.onShow(whenOpen(show))
  phone.lifecycle.onHide(whenOpen(hide))
}
