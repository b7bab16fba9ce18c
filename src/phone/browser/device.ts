import type { DeviceFacts, WindowInfo } from '../types'

let box: { width: number; height: number } | undefined

/**
 * The box that the app is drawn in; on a wide window it is as wide as a phone. Asking the browser makes it lay the page
 * out, and every request and header wants to know.
 */
function appBox() {
  if (box) return box
  const app = document.querySelector('#app')
  if (!app?.clientWidth) return { width: innerWidth, height: innerHeight }
  box = { width: app.clientWidth, height: app.clientHeight }
  addEventListener('resize', () => (box = undefined), { once: true })
  return box
}

export interface ScreenEdges {
  statusBar: number
  homeBar: number
}

/** On a simulated phone the box is the whole screen. */
export function windowInfo({ statusBar, homeBar }: ScreenEdges, screenSize = appBox()): WindowInfo {
  const { width, height } = appBox()
  const bottom = screenSize.height - homeBar
  return {
    statusBarHeight: statusBar,
    screenWidth: screenSize.width,
    screenHeight: screenSize.height,
    windowWidth: width,
    windowHeight: height,
    safeArea: { top: statusBar, left: 0, right: width, width, bottom, height: bottom - statusBar },
  }
}

const browserWindow = () => windowInfo({ statusBar: 0, homeBar: 0 }, { width: screen.width, height: screen.height })

export const browserDevice = (): DeviceFacts => ({
  system: () => ({ frameworkPlatform: 'web', system: navigator.platform, platform: 'web', ...browserWindow() }),
  window: browserWindow,
  device: () => ({
    platform: 'web',
    system: navigator.platform,
    deviceOrientation: screen.width > screen.height ? 'landscape' : 'portrait',
  }),
})
