import { createHash } from 'node:crypto'

import type { AppUpdateInfo, HotUpdateInfo } from '../../src/utils/app-update/decision'
import { area, ok } from '../http'

/** What the simulated phones have installed: nothing newer is offered. A higher number here makes the app ask for the update. */
const STORE_VERSION = '6.1.0'
const PACKAGE_VERSION = '6.1.0'

/** The simulated phones install a record that names its version. */
const packageFile = (version: string) => JSON.stringify({ version })

export const hotUpdate = (version: string): HotUpdateInfo => ({
  enabled: true,
  latestVersion: version,
  minNativeVersion: '6.0.0',
  releaseNotes: ['体重曲线更清楚了', '修复了相册偶尔打不开的问题'],
  downloadUrl: `/api/app/packages/${version}`,
  artifact: { checksum: createHash('sha256').update(packageFile(version)).digest('hex') },
})

const build = {
  latestVersion: STORE_VERSION,
  minSupportedVersion: '6.0.0',
  releaseNotes: ['全新的宠物相册', '社区可以发起投票了'],
  wgt: hotUpdate(PACKAGE_VERSION),
}

const updateInfo: AppUpdateInfo = {
  global: { title: '发现新版本', message: '新版本更好用了，建议现在更新。' },
  ios: { ...build, appId: '999999999999' },
  android: build,
  harmony: build,
}

export const appUpdate = area()

appUpdate.get('/app/update-info', call => ok<AppUpdateInfo>(call, updateInfo))
appUpdate.get('/app/packages/:version', call =>
  call.body(packageFile(call.req.param('version')), 200, { 'Content-Type': 'application/octet-stream' }),
)
