import { phone, type AppRuntime } from '@/phone'
import { hideAppLoading, showAppLoading, showAppToast } from '@/utils/device/feedback'
import { oncePending } from '@/utils/pending'
import { sha256Hex } from '@/utils/sha256'

import type { HotUpdateDecision, UpdatePlatform } from './decision'
import { promptRestartAfterUpdate, restartIntoUpdate, writePendingReloadMarker } from './restart'
import { resolvePackageUrl } from './stores'

const READ_PACKAGE_TIMEOUT_MS = 15_000

/**
 * Puts a hot update on the phone and offers the restart into it. A quiet one shows nothing until it is installed, and
 * then wants the restart at once. Rejects when nothing was installed.
 */
export const downloadAndInstallPackage = (platform: UpdatePlatform, update: HotUpdateDecision, runtime: AppRuntime, quiet: boolean) =>
  oncePending(`app-update:${platform}:${update.latestVersion}`, async () => {
    const tell = (title: string) => {
      if (!quiet) void showAppLoading({ title, mask: true })
    }
    try {
      tell('下载更新中...')
      const file = await downloadPackage(update)
      tell('校验更新中...')
      await verifyPackageChecksum(file, update.checksum)
      tell('安装更新中...')
      await runtime.installPackage(file)
      writePendingReloadMarker(platform, update.latestVersion)
    } finally {
      if (!quiet) void hideAppLoading()
    }
    if (await promptRestartAfterUpdate(update.forceUpdate || quiet)) await restartIntoUpdate(platform, update.latestVersion, runtime)
    else void showAppToast({ title: quiet ? '请在方便时重启应用完成更新' : '更新将在下次启动后完成', type: 'info' })
  })

async function downloadPackage({ downloadUrl, checksum }: HotUpdateDecision): Promise<string> {
  const url = resolvePackageUrl(downloadUrl)
  if (!url) throw new Error('the update names no package')
  if (!checksum) throw new Error('the update names no checksum for its package')
  const { statusCode, tempFilePath } = await phone.download({ url })
  if (statusCode < 200 || statusCode > 299 || !tempFilePath) throw new Error(`the package was answered with status ${statusCode}`)
  return tempFilePath
}

async function verifyPackageChecksum(path: string, expected: string) {
  const digest = sha256Hex(await readLocalPackageFile(path))
  if (digest !== expected) throw new Error(`the package has the checksum ${digest} in place of ${expected}`)
}

function readLocalPackageFile(path: string): Promise<ArrayBuffer> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error('the package could not be read in time')), READ_PACKAGE_TIMEOUT_MS)
    void phone
      .readFile(path)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer))
  })
}
