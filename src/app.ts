import { createApp } from 'vue'

import App from './App.vue'
import { pageTable } from './config/pages'
import { log, startPages, type PageLoader } from './phone'
import { createStores } from './stores'
import { ensureSessionRestored } from './utils/auth-session'

const pages = import.meta.glob<Awaited<ReturnType<PageLoader>>>(['./pages/**/*.vue', '!./pages/**/components/**'])
const loaders = Object.fromEntries(Object.entries(pages).map(([file, load]) => [file.slice('./'.length, -'.vue'.length), load]))

/** Creates the app and puts it on the phone. */
export async function openApp() {
  const app = createApp(App)
  app.config.errorHandler = (error, _, where) => log.error(`a component failed in its ${where}`, error)
  app.use(createStores())
  await startPages(app, { table: pageTable, loaders, ready: ensureSessionRestored() })
}
