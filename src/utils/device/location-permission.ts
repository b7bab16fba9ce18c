import { checkPermissions, requestPermissions, type PermissionResultOptions } from '@/native/permissions'
import { log, now, phone } from '@/phone'

import { askUser, offerSystemSettings } from './permission-dialogs'
import { detectRuntimePlatform, isAndroidApp, isAppPlatform, isHarmonyApp, isIosApp, type RuntimePlatform } from './platform'
import { readStorage, removeStorage, writeStorage } from './storage'

export const LOCATION_PERMISSION_STATUS = { GRANTED: 'granted', DENIED: 'denied', UNDETERMINED: 'undetermined' } as const
const { GRANTED, DENIED, UNDETERMINED } = LOCATION_PERMISSION_STATUS

interface LocationPermissionState {
  status: (typeof LOCATION_PERMISSION_STATUS)[keyof typeof LOCATION_PERMISSION_STATUS]
  /** The user has refused lately. */
  cooldownActive: boolean
}

interface LocationPermissionOutcome {
  granted: boolean
  cooldownActive: boolean
  /** The user was shown the way to the system settings. */
  settingsPrompted?: boolean
  settingsOpened?: boolean
}

interface CheckOptions {
  /** For how long a refusal holds. */
  cooldownMs?: number
}

interface EnsureOptions extends CheckOptions {
  /** Android users hear what for before the system asks; false where the page has told them. */
  prompt?: boolean
  reason?: string
  openSettingsOnDenied?: boolean
}

const LOCATION_DENIAL_COOLDOWN_MS = 30 * 60_000
const DENIED_AT_KEY = 'location_permission_denied_at'
const ANDROID = ['android.permission.ACCESS_FINE_LOCATION', 'android.permission.ACCESS_COARSE_LOCATION']

/** What the systems call it; elsewhere the first request for a position asks the user. */
const LOCATION_PERMISSION_NAMES: Partial<Record<RuntimePlatform, string[]>> = {
  'app-android': ANDROID,
  app: ANDROID,
  'app-ios': ['locationWhenInUse'],
  'app-harmony': ['ohos.permission.APPROXIMATELY_LOCATION', 'ohos.permission.LOCATION'],
}

const LOCATION_GRANTED_STATES = ['authorized', 'granted']
const LOCATION_DENIED_STATES = ['denied', 'deny', 'restricted', 'denied_dont_ask_again']

const PRE_PROMPT = '用于在您使用应用时获取位置信息，以展示附近的宠物服务/同城内容，并提供更准确的推荐。我们不会在后台持续获取位置。'

const resolveLocationPermissions = (platform: RuntimePlatform): string[] => LOCATION_PERMISSION_NAMES[platform] ?? []

const rememberLocationDenial = () => writeStorage(DENIED_AT_KEY, now())
const clearLocationDenial = () => removeStorage(DENIED_AT_KEY)

function isDenialRemembered(cooldownMs = Number.NaN): boolean {
  const deniedAt = Number(readStorage(DENIED_AT_KEY))
  return deniedAt !== 0 && now() - deniedAt < (Number.isFinite(cooldownMs) ? cooldownMs : LOCATION_DENIAL_COOLDOWN_MS)
}

function hasGrantedPermission({ grantedList, states }: PermissionResultOptions, name: string): boolean {
  const state = states instanceof Map ? states.get(name) : states?.[name]
  return state === 'GRANTED' || Boolean(grantedList?.includes(name))
}

/** A rough position is enough, where the system tells rough and exact ones apart. */
function isLocationPermissionGranted(result: PermissionResultOptions, names: string[], platform: RuntimePlatform): boolean {
  if (result.allGranted) return true
  const granted = names.filter(name => hasGrantedPermission(result, name))
  return granted.length > 0 && (!isIosApp(platform) || granted.length === names.length)
}

/** What the runtime itself says of the permission; empty when it says nothing. */
function readRuntimeLocationState(): string {
  try {
    const state: unknown = phone.location?.permission?.()
    return typeof state === 'string' ? state.trim().toLowerCase() : ''
  } catch (error) {
    log.warn('checkPermission failed', error)
    return ''
  }
}

/** Asks the plug-in: whether the user has allowed it, or has forbidden it for good. */
function readPluginState(platform: RuntimePlatform): 'granted' | 'denied' | undefined {
  const names = resolveLocationPermissions(platform)
  try {
    const result = checkPermissions(names)
    if (isLocationPermissionGranted(result, names, platform)) return GRANTED
    if (result.doNotAskAgain || result.deniedDontAskAgainList?.length) return DENIED
  } catch (error) {
    log.warn('checkPermissions failed', error)
  }
  return undefined
}

function granted(): LocationPermissionState {
  clearLocationDenial()
  return { status: GRANTED, cooldownActive: false }
}

/** How the permission stands now; nobody is asked. */
export async function checkLocationPermission({ cooldownMs }: CheckOptions = {}): Promise<LocationPermissionState> {
  const platform = detectRuntimePlatform()
  if (!isAppPlatform(platform)) return { status: UNDETERMINED, cooldownActive: isDenialRemembered(cooldownMs) }

  const state = readPluginState(platform)
  if (state === GRANTED) return granted()
  if (state === DENIED) {
    rememberLocationDenial()
    return { status: DENIED, cooldownActive: true }
  }
  if (isHarmonyApp(platform)) return { status: UNDETERMINED, cooldownActive: false }

  const word = readRuntimeLocationState()
  if (LOCATION_GRANTED_STATES.includes(word)) return granted()
  if (LOCATION_DENIED_STATES.includes(word) || isDenialRemembered(cooldownMs)) return { status: DENIED, cooldownActive: true }
  return { status: UNDETERMINED, cooldownActive: false }
}

/** Gets the permission if it can be had now. A refusal is remembered, so that the system's dialog isn't forced on anybody. */
export async function ensureLocationPermission(options: EnsureOptions = {}): Promise<LocationPermissionOutcome> {
  const { cooldownMs, prompt = true, reason, openSettingsOnDenied = true } = options
  const platform = detectRuntimePlatform()
  if (!isAppPlatform(platform)) return { granted: true, cooldownActive: false }

  const names = resolveLocationPermissions(platform)
  const { status } = await checkLocationPermission({ cooldownMs })
  if (status === GRANTED) return { granted: true, cooldownActive: false }
  if (status === DENIED) return refused(openSettingsOnDenied ? await promptOpenLocationSettings(names) : undefined)

  if (prompt && isAndroidApp(platform) && !(await showLocationPrePrompt(reason))) {
    rememberLocationDenial()
    return { granted: false, cooldownActive: true }
  }
  const answer = await askSystem(names)
  if (answer && isLocationPermissionGranted(answer, names, platform)) {
    clearLocationDenial()
    return { granted: true, cooldownActive: false }
  }
  const settings = answer?.doNotAskAgain ? await promptOpenLocationSettings(names) : undefined
  rememberLocationDenial()
  return refused(settings)
}

const refused = ({ prompted, opened } = { prompted: false, opened: false }): LocationPermissionOutcome => ({
  granted: false,
  cooldownActive: true,
  settingsPrompted: prompted,
  settingsOpened: opened,
})

async function askSystem(names: string[]): Promise<PermissionResultOptions | undefined> {
  try {
    return await requestPermissions(names)
  } catch (error) {
    log.warn('requestPermissions failed', error)
    return undefined
  }
}

const showLocationPrePrompt = (reason?: string) =>
  askUser({ title: '允许Pawlyra使用你的位置？', content: reason || PRE_PROMPT, cancelText: '暂不', confirmText: '继续' })

const promptOpenLocationSettings = (permissions: string[]) => offerSystemSettings('定位权限未开启，请前往系统设置开启。', permissions)
