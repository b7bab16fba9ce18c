import { log, now, phone, type AppRuntime } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { getNativeVersion, getPackageVersion, isHarmonyApp, isIosApp } from '@/utils/device/platform'
import { removeStorage } from '@/utils/device/storage'
import { oncePending } from '@/utils/pending'

import {
  buildHotUpdateDecision,
  buildStoreUpdateDecision,
  chooseUpdateDecision,
  UPDATE_KIND_HOT,
  type AppUpdateInfo,
  type HotUpdateDecision,
  type InstalledVersions,
  type UpdatePlatform,
  type UpdateTexts,
} from './decision'
import { downloadAndInstallPackage } from './package'
import { promptAppUpdate, updatePromptRecordKey } from './prompt'
import { handlePendingReload } from './restart'
import { openAppStore, openStoreLinks } from './stores'

const UPDATE_INFO_CACHE_MS = 30 * 60_000

/**
 * Offers the update that is due. True when the user went to the store for it, or when a hot update was installed.
 * With `manualTrigger` they asked for it and are told every outcome.
 */
export function checkAppUpdate({ forceRefresh = false, manualTrigger = false } = {}): Promise<boolean> {
  if (forceRefresh || manualTrigger) return check(forceRefresh, manualTrigger)
  // Whoever leaves the app while it asks, and comes back, isn't asked twice.
  return oncePending('app-update', () => check(false, false))
}

async function check(forceRefresh: boolean, manual: boolean): Promise<boolean> {
  const tell = (title: string, type: 'warning' | 'error') => {
    if (manual) void showAppToast({ title, type })
    return false
  }
  const { runtime } = phone
  if (!runtime) return tell('暂无更新信息', 'warning')
  try {
    await runtime.ready()
    const info = await fetchUpdateInfo(forceRefresh)
    const platform = resolveUpdatePlatform(info)
    const offered = info?.[platform]
    if (!offered) {
      log.warn('[AppUpdate] No update info available for current platform')
      return tell('暂无更新信息', 'warning')
    }

    const installed = readVersionInfo()
    const hot = buildHotUpdateDecision(installed, offered.wgt)
    if (await handlePendingReload(platform, installed, hot, runtime, manual)) return false

    const update = chooseUpdateDecision(buildStoreUpdateDecision(installed, offered), hot)
    if (!update) return tell('当前已是最新版本', 'warning')
    if (update.updateType === UPDATE_KIND_HOT) return await runHotUpdate(platform, update, runtime, info.global, manual)
    if (!(await promptAppUpdate(platform, update, info.global, manual))) return false
    // Not waited for: an app that has opened may never answer.
    void (platform === 'ios' ? openAppStore(runtime, offered) : openStoreLinks(runtime, platform === 'harmony', offered))
    return true
  } catch (error) {
    log.error('[AppUpdate] App update check failed', error)
    return tell('检查更新失败', 'error')
  }
}

let updateInfoCache: { info: AppUpdateInfo | null; fetchedAt: number } | undefined

async function fetchUpdateInfo(forceRefresh: boolean): Promise<AppUpdateInfo | null> {
  if (!forceRefresh && updateInfoCache && now() - updateInfoCache.fetchedAt < UPDATE_INFO_CACHE_MS) return updateInfoCache.info
  try {
    const info = await apiClient.get<AppUpdateInfo | null>('/app/update-info')
    updateInfoCache = { info, fetchedAt: now() }
    return info
  } catch (error) {
    log.error('[AppUpdate] Failed to fetch update info', error)
    return null
  }
}

function resolveUpdatePlatform(info: AppUpdateInfo | null): UpdatePlatform {
  if (isIosApp()) return 'ios'
  return isHarmonyApp() && info?.harmony ? 'harmony' : 'android'
}

function readVersionInfo(): InstalledVersions {
  const nativeVersion = getNativeVersion() || '0.0.0'
  return { nativeVersion, packageVersion: getPackageVersion() || nativeVersion }
}

/** True when it was installed. */
async function runHotUpdate(
  platform: UpdatePlatform,
  update: HotUpdateDecision,
  runtime: AppRuntime,
  texts: UpdateTexts | undefined,
  manual: boolean,
): Promise<boolean> {
  const quiet = update.silent && !manual
  if (!quiet && !(await promptAppUpdate(platform, update, texts, manual))) return false
  try {
    await downloadAndInstallPackage(platform, update, runtime, quiet)
    return true
  } catch (error) {
    log.error('[AppUpdate] the hot update failed', error)
    if (quiet) return false
    removeStorage(updatePromptRecordKey(platform, UPDATE_KIND_HOT, update.latestVersion))
    void showAppToast({ title: '热更新失败，请稍后重试', type: 'error' })
    return false
  }
}
