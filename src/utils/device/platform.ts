import { log, phone } from '@/phone'
import { timedId } from '@/utils/ids'

export const RUNTIME_PLATFORM = {
  APP_ANDROID: 'app-android',
  APP_IOS: 'app-ios',
  APP_HARMONY: 'app-harmony',
  APP_GENERIC: 'app',
  MP_WEIXIN: 'mp-weixin',
  WEB: 'web',
  UNKNOWN: 'unknown',
} as const
export type RuntimePlatform = (typeof RUNTIME_PLATFORM)[keyof typeof RUNTIME_PLATFORM]
export type PlatformFamily = 'android' | 'ios' | 'harmony' | 'app' | 'miniapp' | 'web'

const FAMILIES: Partial<Record<RuntimePlatform, PlatformFamily>> = {
  'app-android': 'android',
  'app-ios': 'ios',
  'app-harmony': 'harmony',
  app: 'app',
  'mp-weixin': 'miniapp',
  web: 'web',
}

const LABELS = new Map([
  ['app-android', '安卓App'],
  ['android', '安卓App'],
  ['app-ios', '苹果App'],
  ['ios', '苹果App'],
  ['app-harmony', '鸿蒙App'],
  ['harmony', '鸿蒙App'],
  ['app', 'App'],
  ['mp-weixin', '微信小程序'],
  ['miniapp', '微信小程序'],
  ['web', '网页'],
  ['admin', '后台管理'],
])

let runtime: RuntimePlatform | undefined

/** On which runtime the app runs; found out once. */
export function detectRuntimePlatform(force = false): RuntimePlatform {
  if (!runtime || force) runtime = detectBySystemInfo()
  return runtime
}

function detectBySystemInfo(): RuntimePlatform {
  try {
    const { frameworkPlatform, osName, platform } = phone.device.system()
    const name = (frameworkPlatform || platform || '').toLowerCase()
    const os = (osName || platform || '').toLowerCase()
    if (name === 'mp-weixin') return 'mp-weixin'
    if (name === 'h5' || name === 'web') return 'web'
    const kind = name === 'app' ? ['ios', 'android', 'harmony'].find(known => os.includes(known)) : name.replace(/^app-/, '')
    if (kind === 'ios' || kind === 'android' || kind === 'harmony') return `app-${kind}`
  } catch (error) {
    log.warn('detectBySystemInfo failed', error)
  }
  return 'app'
}

export const getPlatformFamily = (): PlatformFamily => FAMILIES[detectRuntimePlatform()] ?? 'miniapp'
export const getPlatformLabel = (id?: string) => LABELS.get(id || getPlatformFamily()) ?? '未知平台'

export const isAndroidApp = (id?: string) => (id || detectRuntimePlatform()) === 'app-android'
export const isIosApp = (id?: string) => (id || detectRuntimePlatform()) === 'app-ios'
export const isHarmonyApp = (id?: string) => (id || detectRuntimePlatform()) === 'app-harmony'
export const isWeixinMiniProgram = (id?: string) => (id || detectRuntimePlatform()) === 'mp-weixin'
export const isAppPlatform = (id?: string) => /^app(-android|-ios|-harmony)?$/.test(id || detectRuntimePlatform())

export function getNativePlatformKey(id?: string): 'android' | 'ios' | 'harmony' | 'miniapp' | '' {
  const family = FAMILIES[(id || detectRuntimePlatform()) as RuntimePlatform]
  return family && family !== 'app' && family !== 'web' ? family : ''
}

export const extractVersionNumber = (text: unknown) => /\d+(\.\d+)*/.exec(String(text ?? '').trim())?.[0] ?? ''

type Source = () => string | undefined

const versionOfApp = () => {
  const app = phone.device.app?.()
  return app?.appVersion || app?.versionName
}
const versionOfRuntime = () => phone.runtime?.version()

/** The first source that knows a version number; one that fails knows none. */
function pickVersionNumber(sources: Source[], fallback = ''): string {
  for (const source of sources) {
    const version = extractVersionNumber(quietly(source))
    if (version) return version
  }
  return fallback
}

function quietly(ask: Source): string {
  try {
    return ask() ?? ''
  } catch {
    return ''
  }
}

/** What was found stays; an empty answer is asked for again. */
function remembered(find: () => string): () => string {
  let found = ''
  return () => (found ||= find())
}

/** Of the installed app. */
export const getNativeVersion = remembered(() => {
  const versionOfSystem = () => phone.device.system().appVersion || phone.device.system().hostVersion
  return pickVersionNumber([versionOfApp, versionOfSystem, versionOfRuntime])
})

/** Of the resources that a hot update brought. */
export const getPackageVersion = remembered(() => pickVersionNumber([() => phone.device.system().packageVersion]))

export const getAppVersion = remembered(() => {
  const versionOfMiniProgram = () => phone.device.account?.().version
  const versionOfSystem = () => phone.device.system().appVersion || phone.device.system().packageVersion
  return pickVersionNumber([versionOfApp, versionOfMiniProgram, versionOfSystem, versionOfRuntime], 'unknown')
})

const MEANINGLESS = /^(unknown|undefined|null|n\/a)$/i

export function cleanHeaderValue(value: unknown, max = 0): string {
  const text = String(value || '')
    .trim()
    .replace(/[\r\n]+/g, ' ')
  if (MEANINGLESS.test(text)) return ''
  return max > 0 ? text.slice(0, max) : text
}

function encodeHeaderValue(value: string): string {
  try {
    return encodeURIComponent(cleanHeaderValue(value))
  } catch {
    return ''
  }
}

let deviceNames: { brand: string; model: string } | undefined

function readDeviceNames() {
  try {
    const { brand, model } = (phone.device.device ?? phone.device.system)()
    return { brand: cleanHeaderValue(brand, 64), model: cleanHeaderValue(model, 128) }
  } catch {
    return { brand: '', model: '' }
  }
}

const INSTANCE_KEY = 'pet:client_instance_id'
const cleanInstanceId = (id: unknown) =>
  String(id ?? '')
    .replace(/[^\w:.-]/g, '')
    .slice(0, 120)

/** The mini-program has no device id of its own, so the app keeps one. */
function getMiniProgramInstanceId(): string {
  const kept = cleanInstanceId(phone.storage.get(INSTANCE_KEY))
  if (kept) return kept
  const made = timedId('miniapp', '.', 16)
  phone.storage.set(INSTANCE_KEY, made)
  return made
}

/** Tells the backend's sessions one device from another; empty where none is known. */
export const getClientDeviceId = remembered(() => {
  const sources: Source[] =
    getPlatformFamily() === 'miniapp'
      ? [getMiniProgramInstanceId]
      : [() => phone.device.device?.().deviceId, () => phone.device.system().deviceId, () => phone.runtime?.deviceId()]
  return sources.map(source => quietly(source).trim()).find(Boolean) ?? ''
})

export type ClientHeaders = Record<string, string>

/** The headers that tell the backend with whom it speaks; every request carries them. */
export function buildClientHeaders(header: Record<string, string> = {}): ClientHeaders {
  deviceNames ??= readDeviceNames()
  const headers: ClientHeaders = { ...header, 'x-client-platform': getPlatformFamily(), 'x-client-surface': 'pet-app' }
  const add = (name: string, value: string) => {
    if (value) headers[name] = value
  }
  add('x-client-device-id', getClientDeviceId())
  if (deviceNames.brand) headers['x-client-device-brand'] = encodeHeaderValue(deviceNames.brand)
  if (deviceNames.model) headers['x-client-device-model'] = encodeHeaderValue(deviceNames.model)
  if (isAppPlatform()) {
    add('x-native-version', getNativeVersion())
    add('x-wgt-version', getPackageVersion())
  }
  headers['x-app-version'] = getAppVersion()
  return headers
}

/** Backend addresses with a host name go through the smart transport; it resolves names itself. */
export function shouldUseSmartHttp(url: string): boolean {
  const [, scheme, host] = /^(https?):\/\/([^/]+)(\/.*)?$/i.exec(url) ?? []
  return scheme?.toLowerCase() === 'https' && !/^\d{1,3}(\.\d{1,3}){3}$/.test(host ?? '')
}
