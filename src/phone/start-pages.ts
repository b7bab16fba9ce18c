import type { App } from 'vue'

import { raiseAppError } from './browser/lifecycle'
import { bindBackKey } from './pages/back-key'
import { canOpen, entryAddress, reLaunch, setUpPages, type PageWatcher } from './pages/stack'
import type { PageFlags, PageLoader } from './pages/types'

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
  if (!canOpen(named) || named.startsWith(entryAddress())) return reLaunch(entryAddress())
  await ready
  return reLaunch(named)
}
