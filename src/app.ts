import { createApp, type ComponentPublicInstance } from 'vue'

import { ensureSessionRestored } from '@/utils/api/session'
import { askUntilAnswered, confirmUpdate } from '@/utils/app-update/popup'
import { forceHideLoadingForPage, showAppToast } from '@/utils/device/feedback'
import { trackPageLeave, trackPageView } from '@/utils/tracker'
import { reportClientError } from '@/utils/tracker/error-report'

import { startAppRoot } from './app-root'
import App from './App.vue'
import { pageTable } from './config/pages'
import { log, type PageLoader, type PageWatcher, phone, reloadApp, startPages, words } from './phone'
import { createStores } from './stores'

const pages = import.meta.glob<Awaited<ReturnType<PageLoader>>>(['./pages/**/*.vue', '!./pages/**/components/**'])
const loaders = Object.fromEntries(Object.entries(pages).map(([file, load]) => [file.slice('./'.length, -'.vue'.length), keeping(load)]))

/** A module that was fetched before would still keep a tap waiting for some frames. */
function keeping(load: PageLoader): PageLoader {
  let loaded: ReturnType<PageLoader> | undefined
  return () =>
    (loaded ??= load().catch((error: unknown) => {
      loaded = undefined
      throw error
    }))
}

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
  await startPages(app, { table: pageTable, loaders, watch, onUnfetched: offerReload, ready: ensureSessionRestored() })
}

/** A release takes the scripts of the one before away: an open app has to be loaded anew to find its pages. */
async function offerReload(url: string, below: string[]) {
  if ((await phone.network.type()) === 'none') return void showAppToast({ title: '网络不可用，请稍后重试', type: 'error' })
  const confirmed = await askUntilAnswered(() =>
    confirmUpdate({
      title: '页面加载失败',
      content: '应用可能刚刚更新过，重新加载后即可继续使用。',
      confirmText: '重新加载',
      cancelText: '稍后',
    }),
  )
  if (confirmed) reloadApp(url, below)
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
