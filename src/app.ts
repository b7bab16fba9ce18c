import { createApp, type ComponentPublicInstance } from 'vue'

import { ensureSessionRestored } from '@/utils/api/session'
import { forceHideLoadingForPage } from '@/utils/device/feedback'
import { trackPageLeave, trackPageView } from '@/utils/tracker'
import { reportClientError } from '@/utils/tracker/error-report'

import { startAppRoot } from './app-root'
import App from './App.vue'
import { pageTable } from './config/pages'
import { log, startPages, words, type PageLoader, type PageWatcher } from './phone'
import { createStores } from './stores'

const pages = import.meta.glob<Awaited<ReturnType<PageLoader>>>(['./pages/**/*.vue', '!./pages/**/components/**'])
const loaders = Object.fromEntries(Object.entries(pages).map(([file, load]) => [file.slice('./'.length, -'.vue'.length), load]))

const watch: PageWatcher = {
  shown: trackPageView,
  hidden(page) {
    trackPageLeave(page)
    forceHideLoadingForPage(page)
  },
}

/** Creates the app and puts it on the phone. */
export async function openApp() {
  const app = createApp(App)
  app.config.errorHandler = reportComponentError
  app.use(createStores())
  startAppRoot()
  await startPages(app, { table: pageTable, loaders, watch, ready: ensureSessionRestored() })
}

/** The phone has told of it already; a handler that answers the promise of its move hands it on to Vue. */
const isFailedMove = (error: unknown) => /^(navigateTo|redirectTo|switchTab|reLaunch|navigateBack):fail/.test(words(error))

function reportComponentError(error: unknown, component: ComponentPublicInstance | null, info: string) {
  if (isFailedMove(error)) return
  log.error(`a component failed in its ${info}`, error)
  const { name, __name, __file: file = '' } = component?.$options ?? {}
  const componentName = name ?? __name ?? ''
  reportClientError(error, { type: 'vue.errorHandler', info, componentTrace: componentName, extra: { componentName, file } })
}
