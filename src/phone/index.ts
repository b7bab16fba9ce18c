import { browserPhone } from './browser'
import { takeCaretAlong } from './browser/caret'
import { bindMouseAsTouch } from './browser/touch'
import { usePhone } from './current'
import { log } from './log'
import { firstLookOver } from './start-pages'
import type { PrivacyPrompt } from './types'

export * as bus from './bus'
export type * from './chat/types'
export * from './clock'
export { phone, usePhone } from './current'
export { failure, success, words } from './failure'
export { log } from './log'
export { vLongPress } from './long-press'
export * from './pages'
export { default as PageLayer } from './pages/PageLayer.vue'
export { default as PageStack } from './pages/PageStack.vue'
export { preloadPictures } from './pictures'
export { firstLookOver, leaveForWeb, reloadApp, startPages } from './start-pages'
export type * from './types'
export { restoreText, showCaret, typeText } from './typing'
export { default as WebView } from './WebView.vue'

/**
 * The address bar picks the phone: `?phone=ios`. A production build knows only the browser. An Android phone first
 * asks its user for consent; a page that the address names opens without.
 */
export async function startPhone(androidPrivacy?: PrivacyPrompt) {
  const name = new URLSearchParams(location.search).get('phone') ?? 'android'
  bindMouseAsTouch()
  firstLookOver
    .then(() => import('./browser/mouse'))
    .then(({ bindMouseScrolling }) => bindMouseScrolling())
    .catch((error: unknown) => log.warn('rows can’t be dragged by mouse', error))
  takeCaretAlong()
  if (import.meta.env.MODE !== 'production') {
    const { askForPrivacyConsent, isModel, localWebPages, simulatedPhone, takePhone } = await import('./simulated')
    if (name === 'web') {
      const web = browserPhone()
      return usePhone({ ...web, webPages: localWebPages(web) })
    }
    const model = isModel(name) ? name : 'android'
    const unit = await takePhone(model)
    usePhone(simulatedPhone(model, { unit }))
    if (androidPrivacy && model === 'android' && !location.hash) await askForPrivacyConsent(androidPrivacy, unit)
  } else {
    usePhone(browserPhone())
  }
}
