import { beforeEach, expect, it, vi } from 'vitest'

import type { Location, PermissionAnswer } from '@/phone'

const MINUTE = 60_000
const FINE = 'android.permission.ACCESS_FINE_LOCATION'
const COARSE = 'android.permission.ACCESS_COARSE_LOCATION'

/** The dialogs that were shown, and what the user answers to each. */
const dialogs = vi.hoisted(() => ({ shown: [] as string[], confirm: [] as boolean[] }))
vi.mock('./feedback', () => ({
  async showAppModal({ title }: { title: string }) {
    dialogs.shown.push(title)
    return { confirm: dialogs.confirm.shift() ?? false }
  },
}))

beforeEach(() => {
  localStorage.clear()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.useFakeTimers({ toFake: ['Date'] })
  Object.assign(dialogs, { shown: [], confirm: [] })
})

type Answer = Partial<PermissionAnswer> | Error

interface System {
  check?: Answer
  /** What the system's own dialog ends with. */
  request?: Answer
  /** The runtime's own word. */
  word?: Location['permission']
  settings?: Error
}

async function on(frameworkPlatform: string, { check = {}, request = {}, word, settings }: System = {}) {
  vi.resetModules()
  const { usePhone } = await import('@/phone')
  const { browserPhone } = await import('@/phone/browser')
  const give = (answer: Answer) => {
    if (answer instanceof Error) throw answer
    return answer as PermissionAnswer
  }
  const asked = vi.fn(async () => give(request))
  const opened = vi.fn(() => void (settings && give(settings)))
  usePhone({
    ...browserPhone(),
    device: { system: () => ({ frameworkPlatform }) },
    permissions: { check: () => give(check), request: asked, openSettings: opened },
    location: { position: () => Promise.reject(new Error('not asked for')), permission: word },
  })
  return { ...(await import('./location-permission')), asked, opened }
}

const remember = (minutes: number) => localStorage.setItem('location_permission_denied_at', String(Date.now() - minutes * MINUTE))
const remembered = () => Date.now() - Number(localStorage.getItem('location_permission_denied_at')) < 30 * MINUTE

it('knows how the permission stands on each system', async () => {
  const broken = new Error('no plug-in')
  const cases: [what: string, platform: string, System, refusedMinutesAgo: number, status: string, cooldownActive: boolean][] = [
    ['all granted', 'app-ios', { check: { allGranted: true } }, 5, 'granted', false],
    ['rough position only', 'app-android', { check: { grantedList: [COARSE] } }, 5, 'granted', false],
    ['states as a map', 'app', { check: { states: new Map([[FINE, 'GRANTED']]) } }, 0, 'granted', false],
    ['states as a record', 'app-harmony', { check: { states: { 'ohos.permission.LOCATION': 'GRANTED' } } }, 0, 'granted', false],
    ['forbidden for good', 'app-harmony', { check: { doNotAskAgain: true } }, 0, 'denied', true],
    ['one forbidden for good', 'app-android', { check: { deniedDontAskAgainList: [FINE] } }, 0, 'denied', true],
    ['granted by the runtime', 'app-ios', { check: broken, word: () => ' Authorized ' }, 5, 'granted', false],
    ['denied by the runtime', 'app-ios', { check: broken, word: () => 'restricted' }, 0, 'denied', true],
    [
      'a runtime that fails',
      'app-android',
      {
        word: () => {
          throw broken
        },
      },
      0,
      'undetermined',
      false,
    ],
    ['refused lately', 'app-android', { word: () => 'unknown' }, 29.99, 'denied', true],
    ['refused half an hour ago', 'app-android', {}, 30, 'undetermined', false],
    ['refused lately, and asked again', 'app-harmony', { check: broken, word: () => 'denied' }, 5, 'undetermined', false],
    ['a browser', 'web', { check: { allGranted: true } }, 5, 'undetermined', true],
  ]
  for (const [what, platform, system, minutes, status, cooldownActive] of cases) {
    localStorage.clear()
    const { checkLocationPermission } = await on(platform, system)
    if (minutes) remember(minutes)
    expect(await checkLocationPermission(), what).toEqual({ status, cooldownActive })
  }
})

const REASON = '允许Pawlyra使用你的位置？'
const SETTINGS = '权限受限'
const no = (settingsPrompted = false, settingsOpened = false) => ({
  granted: false,
  cooldownActive: true,
  settingsPrompted,
  settingsOpened,
})
const yes = { granted: true, cooldownActive: false }

it('asks the system at most once in half an hour, and offers its settings when it no longer asks', async () => {
  const forbidden = { doNotAskAgain: true }
  const given = { allGranted: true }
  const quiet = { prompt: false, openSettingsOnDenied: false }
  const cases: [
    what: string,
    platform: string,
    System,
    options: object,
    answers: boolean[],
    outcome: object,
    dialogs: string[],
    asked: number,
  ][] = [
    ['Android, told what for', 'app-android', { request: given }, {}, [true], yes, [REASON], 1],
    ['Android, not willing', 'app-android', { request: given }, {}, [false], { granted: false, cooldownActive: true }, [REASON], 0],
    ['a page with words of its own', 'app-android', { request: given }, quiet, [], yes, [], 1],
    ['iOS, refused', 'app-ios', {}, {}, [], no(), [], 1],
    ['refused for good in the dialog', 'app-ios', { request: forbidden }, quiet, [true], no(true, true), [SETTINGS], 1],
    ['forbidden before', 'app-harmony', { check: forbidden }, {}, [false], no(true), [SETTINGS], 0],
    ['forbidden before, nothing shown', 'app-harmony', { check: forbidden }, quiet, [], no(), [], 0],
    ['settings that do not open', 'app-ios', { check: forbidden, settings: new Error('none') }, {}, [true], no(true), [SETTINGS], 0],
    ['a dialog that fails', 'app-ios', { request: new Error('none') }, {}, [], no(), [], 1],
    ['a browser', 'web', {}, {}, [], yes, [], 0],
  ]
  for (const [what, platform, system, options, answers, outcome, shown, times] of cases) {
    localStorage.clear()
    Object.assign(dialogs, { shown: [], confirm: answers })
    const { ensureLocationPermission, asked } = await on(platform, system)
    expect(await ensureLocationPermission(options), what).toEqual(outcome)
    expect([dialogs.shown, asked.mock.calls.length, remembered()], what).toEqual([shown, times, outcome !== yes])
  }
})
