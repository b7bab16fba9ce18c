import type { DeviceFacts, WindowInfo } from '../types'

/** The box that the app is drawn in; on a wide window it is as wide as a phone. */
function appBox() {
  const box = document.querySelector('#app')
  return { width: box?.clientWidth || innerWidth, height: box?.clientHeight || innerHeight }
}

export interface ScreenEdges {
  statusBar: number
  homeBar: number
}

export function windowInfo({ statusBar, homeBar }: ScreenEdges): WindowInfo {
  const { width, height } = appBox()
  return {
    statusBarHeight: statusBar,
    screenWidth: width,
    screenHeight: height,
    windowWidth: width,
    windowHeight: height,
    safeArea: { top: statusBar, left: 0, right: width, width, bottom: height - homeBar, height: height - statusBar - homeBar },
  }
}

export const browserDevice = (): DeviceFacts => ({
  system: () => ({ frameworkPlatform: 'web', system: navigator.platform, platform: 'web', ...windowInfo({ statusBar: 0, homeBar: 0 }) }),
  window: () => windowInfo({ statusBar: 0, homeBar: 0 }),
  device: () => ({ platform: 'web', system: navigator.platform, deviceOrientation: innerWidth > innerHeight ? 'landscape' : 'portrait' }),
})
