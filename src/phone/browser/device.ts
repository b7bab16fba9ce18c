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
  device: () => ({ platform: 'web', system: navigator.platform, deviceOrientation: innerWidth > innerHeight ? 'landscape' : 'portrait' }),
})
