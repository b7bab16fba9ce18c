import { log, phone } from '@/phone'
import { getClientDeviceId, getPlatformFamily } from '@/utils/device/platform'
import { readStorage, writeStorage } from '@/utils/device/storage'
import { getDeviceProfile, getWindowMetrics } from '@/utils/device/system'
import { timedId } from '@/utils/ids'
import { clipText } from '@/utils/text'

const ANONYMOUS_ID = 'pet:page_visit_anonymous_id'

let networkType = 'unknown'

export function keepNetworkType(type: string) {
  networkType = clipText(type, 20).toLowerCase() || 'unknown'
}

export const refreshNetworkType = () =>
  phone.network.type().then(keepNetworkType, (error: unknown) => log.warn('the network type could not be read', error))

function anonymousId(): string {
  const known = clipText(getClientDeviceId(), 120) || clipText(readStorage(ANONYMOUS_ID), 120)
  if (known) return known
  const made = timedId('anon', '.', 10)
  writeStorage(ANONYMOUS_ID, made)
  return made
}

function deviceType(model: unknown): 'desktop' | 'tablet' | 'mobile' {
  const { screenWidth = 0, screenHeight = 0 } = getWindowMetrics()
  const smallerSide = Math.min(screenWidth, screenHeight)
  if (getPlatformFamily() === 'web') return smallerSide >= 768 ? 'desktop' : 'mobile'
  return smallerSide >= 600 || /pad|tablet/i.test(clipText(model, 128)) ? 'tablet' : 'mobile'
}

/** On what the events of a batch happened. */
export function trackerContext() {
  const { platform, system, model } = getDeviceProfile()
  const osName = clipText(platform || getPlatformFamily(), 32)
  const { lifecycle } = phone
  return {
    anonymousId: anonymousId(),
    osName,
    osVersion: clipText(system, 64).replace(osName, '').trim(),
    networkType,
    deviceType: deviceType(model),
    launchScene: clipText(lifecycle.enterOptions?.().scene || lifecycle.launchOptions?.().scene, 64),
  }
}
