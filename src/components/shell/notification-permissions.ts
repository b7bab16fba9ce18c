import { log, phone } from '@/phone'
import { isAndroid13OrLater } from '@/utils/device/camera'
import { detectRuntimePlatform } from '@/utils/device/platform'
import { fromJson, isRecord } from '@/utils/record'

/** What the systems call the permission to show notifications; older Androids need none. */
const NAMES: Record<string, () => string[]> = {
  ios: () => ['notification'],
  android: () => (isAndroid13OrLater() ? ['android.permission.POST_NOTIFICATIONS'] : []),
  harmony: () => ['__NOTIFICATION__'],
}

/** An app runtime that doesn't say which it is goes by the system it runs on. */
export function resolveNotificationPermissions(): string[] {
  const runtime = detectRuntimePlatform()
  const system = runtime === 'app' ? systemName() : runtime.startsWith('app-') ? runtime : ''
  const known = Object.keys(NAMES).find(name => system.includes(name))
  return known ? NAMES[known]!() : []
}

function systemName(): string {
  try {
    const { osName, platform } = phone.device.system()
    return (osName || platform || '').toLowerCase()
  } catch (error) {
    log.warn('getSystemInfoSync failed', error)
    return ''
  }
}

/** When the user was last asked, as any version of the app wrote it down. */
export function readPromptTime(stored: unknown): number | undefined {
  if (typeof stored === 'number') return stored
  if (isRecord(stored)) return typeof stored.timestamp === 'number' ? stored.timestamp : undefined
  if (typeof stored !== 'string' || !stored.trim()) return undefined
  if (Number.isFinite(Number(stored))) return Number(stored)
  return readPromptTime(fromJson(stored))
}
