import { expect, it } from 'vitest'

import {
  buildHotUpdateDecision,
  buildStoreUpdateDecision,
  chooseUpdateDecision,
  compareVersions,
  type HotUpdateInfo,
  type PlatformUpdateInfo,
} from './decision'

it.each([
  ['6.1', '6.1.0', 0],
  ['6.10', '6.9', 1],
  ['6.1.0', '6.1.1', -1],
  ['6.1.beta', '6.1.alpha', 1],
  ['', '0.0.1', -1],
])('compares %s with %s', (first, second, order) => {
  expect(Math.sign(compareVersions(first, second))).toBe(order)
})

const hot = (latestVersion: string, more: HotUpdateInfo = {}) => ({ enabled: true, latestVersion, ...more })

it.each<[what: string, installed: string, offered: PlatformUpdateInfo, due: string]>([
  ['nothing newer', '6.1.0', { latestVersion: '6.1.0', wgt: hot('6.1.0') }, ''],
  ['nothing at all', '6.1.0', {}, ''],
  ['a newer build', '6.1.0', { latestVersion: '6.2.0' }, 'native'],
  ['the force flag on the latest build', '6.1.0', { latestVersion: '6.1.0', force: true }, 'native, forced'],
  ['a build too old to go on', '6.1.0', { latestVersion: '6.2.0', minSupportedVersion: '6.1.5' }, 'native, forced'],
  ['a hot update', '6.1.0', { latestVersion: '6.1.0', wgt: hot('6.1.1', { force: true }) }, 'wgt, forced'],
  ['a hot update that is off', '6.1.0', { wgt: hot('6.1.1', { enabled: false }) }, ''],
  ['a hot update that runs already', '6.1.0+6.1.1', { wgt: hot('6.1.1') }, ''],
  ['a hot update for newer builds', '6.1.0', { wgt: hot('6.1.1', { minNativeVersion: '6.2.0' }) }, ''],
  ['a hot update for newer builds, above one that runs', '6.1.0+6.2.0', { wgt: hot('6.2.1', { minNativeVersion: '6.2.0' }) }, ''],
  ['a hot update from this build on', '6.1.0', { wgt: hot('6.1.1', { minNativeVersion: '6.1.0' }) }, 'wgt'],
  ['both, the build newer', '6.0.0', { latestVersion: '6.2.0', wgt: hot('6.1.5') }, 'native'],
  ['both, the hot update newer', '6.0.0', { latestVersion: '6.1.0', wgt: hot('6.1.5') }, 'wgt'],
  ['both, the build forced', '6.0.0', { latestVersion: '6.1.0', force: true, wgt: hot('6.1.5') }, 'native, forced'],
])('decides on %s', (_, installed, offered, due) => {
  const [nativeVersion = '', packageVersion = nativeVersion] = installed.split('+')
  const versions = { nativeVersion, packageVersion }
  const update = chooseUpdateDecision(buildStoreUpdateDecision(versions, offered), buildHotUpdateDecision(versions, offered.wgt))
  expect(update ? update.updateType + (update.forceUpdate ? ', forced' : '') : '').toBe(due)
})
