import { beforeEach, expect, it, vi } from 'vitest'

import type { DeviceFacts, Phone, SystemInfo } from '@/phone'

beforeEach(() => localStorage.clear())

/** The module in a new process, on a phone that knows only this. */
async function on(device: Partial<DeviceFacts>, more: Partial<Phone> = {}) {
  vi.resetModules()
  const { usePhone } = await import('@/phone')
  const { browserPhone } = await import('@/phone/browser')
  const phone: Phone = { ...browserPhone(), ...more }
  usePhone(phone)
  phone.device = { system: () => ({}), ...device }
  return import('./platform')
}
const broken = () => {
  throw new Error('not allowed')
}
const runtime = (facts: Partial<Phone['runtime']>) => ({ runtime: facts as Phone['runtime'] })

it('knows its runtime, and what follows from it', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const cases: [SystemInfo | undefined, string, string, string, string][] = [
    [{ frameworkPlatform: 'APP-ANDROID' }, 'app-android', 'android', 'android', '安卓App'],
    [{ platform: 'harmony' }, 'app-harmony', 'harmony', 'harmony', '鸿蒙App'],
    [{ frameworkPlatform: 'app', osName: 'iOS' }, 'app-ios', 'ios', 'ios', '苹果App'],
    [{ frameworkPlatform: 'app', osName: 'HarmonyOS' }, 'app-harmony', 'harmony', 'harmony', '鸿蒙App'],
    [{ frameworkPlatform: 'app', osName: 'Tizen', platform: 'ios' }, 'app', 'app', '', 'App'],
    [{ frameworkPlatform: 'mp-weixin', platform: 'ios' }, 'mp-weixin', 'miniapp', 'miniapp', '微信小程序'],
    [{ frameworkPlatform: 'h5' }, 'web', 'web', '', '网页'],
    [{ frameworkPlatform: 'quickapp' }, 'app', 'app', '', 'App'],
    [undefined, 'app', 'app', '', 'App'],
  ]
  for (const [info, id, family, key, label] of cases) {
    const platform = await on({ system: info ? () => info : broken })
    expect([
      platform.detectRuntimePlatform(),
      platform.getPlatformFamily(),
      platform.getNativePlatformKey(),
      platform.getPlatformLabel(),
    ]).toEqual([id, family, key, label])
    expect(platform.isAppPlatform()).toBe(id.startsWith('app'))
  }
  const { getPlatformLabel } = await on({})
  expect(['admin', 'toString'].map(getPlatformLabel)).toEqual(['后台管理', '未知平台'])
})

it('tells the backend who speaks, in clean headers', async () => {
  const { buildClientHeaders } = await on({
    system: () => ({ frameworkPlatform: 'app-android', packageVersion: '6.1.2' }),
    device: () => ({ deviceId: ' id-1 ', brand: ' 小\r\n米 ', model: 'M'.repeat(200) }),
    app: () => ({ versionName: 'v6.1.0 (610)' }),
  })
  expect(Object.entries(buildClientHeaders({ Authorization: 'Bearer t', 'x-client-surface': 'mine' }))).toEqual([
    ['Authorization', 'Bearer t'],
    ['x-client-surface', 'pet-app'],
    ['x-client-platform', 'android'],
    ['x-client-device-id', 'id-1'],
    ['x-client-device-brand', '%E5%B0%8F%20%E7%B1%B3'],
    ['x-client-device-model', 'M'.repeat(128)],
    ['x-native-version', '6.1.0'],
    ['x-wgt-version', '6.1.2'],
    ['x-app-version', '6.1.0'],
  ])

  const unknown = await on({ device: () => ({ brand: 'Unknown', model: ' N/A ' }), app: broken })
  expect(unknown.buildClientHeaders()).toEqual({
    'x-client-platform': 'app',
    'x-client-surface': 'pet-app',
    'x-app-version': 'unknown',
  })
})

it('takes each version from the first source that knows one', async () => {
  const cases: [Partial<DeviceFacts>, Partial<Phone>, [string, string]][] = [
    [{ system: () => ({ appVersion: 'beta', hostVersion: '8.0' }) }, runtime({ version: () => '5.0' }), ['5.0', '5.0']],
    [{ system: () => ({ hostVersion: '8.0', packageVersion: '6.2' }), account: () => ({ version: '1.4' }) }, {}, ['8.0', '1.4']],
    [{ system: () => ({ packageVersion: '6.2' }), app: broken }, runtime({ version: broken }), ['', '6.2']],
  ]
  for (const [device, more, versions] of cases) {
    const platform = await on(device, more)
    expect([platform.getNativeVersion(), platform.getAppVersion()]).toEqual(versions)
  }
})

it('keeps one id for each device', async () => {
  const later = await on({ device: broken, system: () => ({}) }, runtime({ deviceId: () => 'from-runtime' }))
  expect(later.getClientDeviceId()).toBe('from-runtime')

  const inChat = { system: () => ({ frameworkPlatform: 'mp-weixin', deviceId: 'hidden' }) }
  const made = (await on(inChat)).getClientDeviceId()
  expect(made).toMatch(/^miniapp\.[0-9a-z]+\.[0-9a-z]{16}$/)
  expect((await on(inChat)).getClientDeviceId()).toBe(made)
  localStorage.setItem('pet:client_instance_id', JSON.stringify(` a/b 猫:c-${'d'.repeat(200)}`))
  expect((await on(inChat)).getClientDeviceId()).toBe(`ab:c-${'d'.repeat(115)}`)

  const full = await on(inChat, { storage: { get: () => undefined, set: broken, remove: broken } })
  expect(full.buildClientHeaders()).not.toHaveProperty('x-client-device-id')
})

it('sends only addresses with a host name over the smart transport', async () => {
  const { shouldUseSmartHttp } = await on({})
  const cases: [string, boolean][] = [
    ['https://api.example/api/pets', true],
    ['HTTPS://api.example:8443', true],
    ['http://api.example/api', false],
    ['https://10.0.0.1/api', false],
    ['https://10.0.0.1:8443/api', true],
    ['https:///api', false],
    ['/api/pets', false],
    ['', false],
  ]
  for (const [url, smart] of cases) expect(shouldUseSmartHttp(url), url).toBe(smart)
})
