import { log, phone, type DeviceInfo, type WindowInfo } from '@/phone'

export type WindowMetrics = WindowInfo
export type DeviceProfile = Required<Omit<DeviceInfo, 'deviceId'>>

const SMALL_PHONE: WindowMetrics = {
  statusBarHeight: 20,
  screenHeight: 667,
  screenWidth: 375,
  windowHeight: 647,
  windowWidth: 375,
  safeArea: { top: 20, bottom: 667, left: 0, right: 375, width: 375, height: 647 },
}
const UNKNOWN_DEVICE: DeviceProfile = {
  brand: 'unknown',
  model: 'unknown',
  system: 'unknown',
  platform: 'unknown',
  deviceOrientation: 'portrait',
}

export function getWindowMetrics(): Partial<WindowMetrics> {
  try {
    if (phone.device.window) return phone.device.window()
    const { statusBarHeight, screenHeight, screenWidth, windowHeight, windowWidth, safeArea } = phone.device.system()
    return { statusBarHeight: statusBarHeight || 20, screenHeight, screenWidth, windowHeight, windowWidth, safeArea }
  } catch (error) {
    log.warn('获取窗口信息失败:', error)
    return SMALL_PHONE
  }
}

export function getDeviceProfile(): Partial<DeviceProfile> {
  try {
    if (phone.device.device) return phone.device.device()
    const { brand, model, system, platform, deviceOrientation } = phone.device.system()
    return { brand, model, system, platform, deviceOrientation }
  } catch (error) {
    log.warn('获取设备信息失败:', error)
    return UNKNOWN_DEVICE
  }
}

export const getStatusBarHeight = (): number => getWindowMetrics().statusBarHeight || 20

const WITH_HOME_BAR = /iPhone (X|1[1-5])/

/** What bars at the bottom must leave free. */
export function getSafeAreaBottom(): number {
  const { safeArea, screenHeight = 0 } = getWindowMetrics()
  if (safeArea) return screenHeight - safeArea.bottom
  return WITH_HOME_BAR.test(getDeviceProfile().model ?? '') ? 34 : 0
}

/** Design units in px; 750 are the width of the window. */
export const unitsToPx = (units: number) => (units / 750) * (getWindowMetrics().windowWidth || SMALL_PHONE.windowWidth)
