import { browserPhone } from './browser'
import { bindMouseAsTouch } from './browser/touch'
import { usePhone } from './current'

export * as bus from './bus'
export * from './clock'
export { phone, usePhone } from './current'
export { failure, words } from './failure'
export { log } from './log'
export * from './pages'
export { default as PageLayer } from './pages/PageLayer.vue'
export { default as PageStack } from './pages/PageStack.vue'
export { startPages } from './start-pages'
export type * from './types'
export { default as WebView } from './WebView.vue'

/** The address bar picks the phone: `?phone=ios`. A production build knows only the browser. */
export async function startPhone() {
  const name = new URLSearchParams(location.search).get('phone') ?? 'android'
  if (import.meta.env.MODE !== 'production' && name !== 'web') {
    const { isModel, simulatedPhone } = await import('./simulated')
    usePhone(simulatedPhone(isModel(name) ? name : 'android'))
  } else {
    usePhone(browserPhone())
  }
  bindMouseAsTouch()
}
