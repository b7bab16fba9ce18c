import { log, now, phone, type AppRuntime } from '@/phone'
import { attempt } from '@/utils/attempt'
import { showAppModal, showAppToast } from '@/utils/device/feedback'
import { fieldsOf } from '@/utils/record'

import {
  compareVersions,
  UPDATE_KIND_HOT,
  UPDATE_KIND_PENDING_RELOAD,
  type HotUpdateDecision,
  type InstalledVersions,
  type UpdatePlatform,
} from './decision'
import { askUntilAnswered, confirmUpdate } from './popup'
import { askedLately, recordUpdatePrompt, updatePromptRecordKey } from './prompt'

/** Left by an installed package until it runs. */
interface PendingReloadMarker {
  version: string
  timestamp: number
}

const markerKey = (platform: UpdatePlatform) => `app-update:pendingReload:${platform}:${UPDATE_KIND_HOT}`

/** A package that an earlier run installed has had its restart. */
let installedNow = false

export function writePendingReloadMarker(platform: UpdatePlatform, version: string) {
  installedNow = true
  const marker: PendingReloadMarker = { version, timestamp: now() }
  attempt('写入待重启更新记录失败', () => phone.storage.set(markerKey(platform), marker))
}

/** The version that waits for a restart; a marker whose version runs by now is removed. */
function readPendingReloadMarker(platform: UpdatePlatform, { nativeVersion, packageVersion }: InstalledVersions): string {
  const { version } = fieldsOf(attempt('读取待重启更新记录失败', () => phone.storage.get(markerKey(platform))))
  if (typeof version !== 'string' || !version) return ''
  if ([packageVersion, nativeVersion].every(running => compareVersions(running, version) < 0)) return version
  attempt('清理待重启更新记录失败', () => phone.storage.remove(markerKey(platform)))
  return ''
}

/** True when an installed package waits for a restart: until then nothing else is offered. */
export async function handlePendingReload(
  platform: UpdatePlatform,
  installed: InstalledVersions,
  hot: HotUpdateDecision,
  runtime: AppRuntime,
  manual: boolean,
): Promise<boolean> {
  const version = readPendingReloadMarker(platform, installed)
  if (!version) return false
  const isOffered = version === hot.latestVersion
  if (!installedNow) {
    // It doesn't run after all: it holds back no other update, and is offered again only to whoever asks.
    if (isOffered && !manual) hot.shouldUpdate = false
    return false
  }
  if (!manual && !hot.silent && !isOffered) return true
  if (!runtime.restart) await promptManualRestart(platform, version, manual)
  else if (await promptRestartAfterUpdate(hot.forceUpdate || (hot.silent && isOffered)))
    await restartIntoUpdate(platform, version, runtime, manual)
  return true
}

export const promptRestartAfterUpdate = (required: boolean): Promise<boolean> =>
  askUntilAnswered(() =>
    confirmUpdate({
      title: '更新已完成',
      content: required ? '为完成本次更新，应用需要重启一次。重启后即可继续使用。' : '更新已完成，重启应用后即可体验新版本内容。',
      confirmText: '立即重启',
      cancelText: required ? undefined : '稍后',
    }),
  )

export async function restartIntoUpdate(platform: UpdatePlatform, version: string, runtime: AppRuntime, manual = false) {
  if (!restartRuntime(runtime)) await promptManualRestart(platform, version, manual)
}

/** False when the user has to close the app and open it again. */
function restartRuntime(runtime: AppRuntime): boolean {
  if (!runtime.restart) {
    log.warn('[AppUpdate] the runtime offers no restart')
    void showAppToast({ title: '请完全关闭应用后重新打开', type: 'info' })
    return false
  }
  try {
    runtime.restart()
    return true
  } catch (error) {
    log.error('[AppUpdate] the restart failed', error)
    void showAppToast({ title: '请手动重启应用完成更新', type: 'error' })
    return false
  }
}

async function promptManualRestart(platform: UpdatePlatform, version: string, manual: boolean) {
  const recordKey = updatePromptRecordKey(platform, UPDATE_KIND_PENDING_RELOAD, version)
  if (!manual && askedLately(recordKey)) return
  await showAppModal({
    title: '需要手动重启',
    content: '更新包已安装完成。请完全关闭应用后重新打开，以完成更新。',
    showCancel: false,
    confirmText: '知道了',
  }).catch((error: unknown) => log.warn('the notice of a restart could not be shown', error))
  if (!manual) recordUpdatePrompt(recordKey)
}
