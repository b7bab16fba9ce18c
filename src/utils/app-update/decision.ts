/** The answer of the backend: what is current on each platform. */
export interface AppUpdateInfo {
  /** The words of every prompt. */
  global?: UpdateTexts
  ios?: PlatformUpdateInfo
  android?: PlatformUpdateInfo
  harmony?: PlatformUpdateInfo
}
export type UpdatePlatform = 'ios' | 'android' | 'harmony'

export interface UpdateTexts {
  title?: string
  message?: string
}

/** A new build in the platform's store, and the hot update of the builds that are out. */
export interface PlatformUpdateInfo {
  latestVersion?: string
  minSupportedVersion?: string
  force?: boolean
  releaseNotes?: string[]
  /** iOS only. */
  appStoreUrl?: string
  appId?: string
  /** Tried before every other store link; not on iOS. */
  marketUrl?: string
  /** The brands whose stores have the app; all without it. */
  marketBrands?: string[]
  /** Where the build is when no store opens. */
  downloadUrl?: string
  wgt?: HotUpdateInfo
}

/** A package that replaces what the installed app runs, without the store. */
export interface HotUpdateInfo {
  enabled?: boolean
  latestVersion?: string
  /** The lowest installed app that can run it. */
  minNativeVersion?: string
  force?: boolean
  /** Installed without asking. */
  silent?: boolean
  releaseNotes?: string[]
  downloadUrl?: string
  /** The SHA-256 of the package, in hexadecimal digits. */
  artifact?: { checksum?: string }
}

export interface InstalledVersions {
  nativeVersion: string
  /** What runs now: a hot update's version, else the app's own. */
  packageVersion: string
}

/** As they stand in stored keys. */
export const UPDATE_KIND_NATIVE = 'native'
export const UPDATE_KIND_HOT = 'wgt'
export const UPDATE_KIND_PENDING_RELOAD = 'wgt-pending-reload'

interface DecisionBase {
  shouldUpdate: boolean
  forceUpdate: boolean
  latestVersion: string
  releaseNotes: string[]
}
export interface StoreUpdateDecision extends DecisionBase {
  updateType: typeof UPDATE_KIND_NATIVE
}
export interface HotUpdateDecision extends DecisionBase {
  updateType: typeof UPDATE_KIND_HOT
  silent: boolean
  downloadUrl: string
  checksum: string
}
export type UpdateDecision = StoreUpdateDecision | HotUpdateDecision

/** Below 0 when the first version is the older one. */
export function compareVersions(first = '', second = ''): number {
  const [these, those] = [first, second].map(version => (version || '0.0.0').split('.')) as [string[], string[]]
  for (let at = 0; at < Math.max(these.length, those.length); at += 1) {
    const [one = '0', other = '0'] = [these[at], those[at]]
    // A part that isn't a number makes the difference NaN; then the texts decide.
    const difference = Number(one) - Number(other)
    if (difference) return difference
    if (one !== other) return one < other ? -1 : 1
  }
  return 0
}

export function buildStoreUpdateDecision({ nativeVersion }: InstalledVersions, offered: PlatformUpdateInfo): StoreUpdateDecision {
  const { latestVersion = '', minSupportedVersion, force = false, releaseNotes = [] } = offered
  const forceUpdate = force || compareVersions(nativeVersion, minSupportedVersion) < 0
  return {
    updateType: UPDATE_KIND_NATIVE,
    shouldUpdate: forceUpdate || compareVersions(nativeVersion, latestVersion) < 0,
    forceUpdate,
    latestVersion,
    releaseNotes,
  }
}

export function buildHotUpdateDecision(installed: InstalledVersions, offered: HotUpdateInfo = {}): HotUpdateDecision {
  const { enabled = false, latestVersion = '', minNativeVersion, force = false, releaseNotes = [], downloadUrl = '', artifact } = offered
  return {
    updateType: UPDATE_KIND_HOT,
    shouldUpdate:
      enabled &&
      compareVersions(latestVersion, installed.nativeVersion) > 0 &&
      compareVersions(latestVersion, installed.packageVersion) > 0 &&
      compareVersions(installed.nativeVersion, minNativeVersion) >= 0,
    forceUpdate: force,
    silent: offered.silent === true,
    latestVersion,
    releaseNotes,
    downloadUrl,
    checksum: artifact?.checksum?.trim().toLowerCase() ?? '',
  }
}

/** The one update to offer, if any is due. */
export function chooseUpdateDecision(store: StoreUpdateDecision, hot: HotUpdateDecision): UpdateDecision | undefined {
  if (!hot.shouldUpdate) return store.shouldUpdate ? store : undefined
  if (!store.shouldUpdate) return hot
  return store.forceUpdate || compareVersions(store.latestVersion, hot.latestVersion) >= 0 ? store : hot
}
