import { expect, it, vi } from 'vitest'

import type { ModelName } from '@/phone/simulated/models'

import { hotUpdate } from '../../../backend/app/update'
import { startApp } from '../../../test/start-app'
import type { AppUpdateInfo, HotUpdateInfo, PlatformUpdateInfo } from './decision'

const newerBuild: AppUpdateInfo = { android: { latestVersion: '6.2.0', releaseNotes: [' 更快 ', ''] } }
const newerPackage = (more: HotUpdateInfo = {}): AppUpdateInfo => ({ android: { wgt: { ...hotUpdate('6.1.1'), ...more } } })

type App = Awaited<ReturnType<typeof startApp>>

interface Start {
  phone?: ModelName
  /** The app that ran on the phone before. */
  after?: App
}

/** The app looks for an update as it starts. A restart of its phone is only counted. */
async function start(info: AppUpdateInfo, { phone, after }: Start = {}) {
  const answers = { 'GET /app/update-info': () => info, 'GET /messages/announcements/popup': () => ({}) }
  const app = after ? await after.restart({ answers }) : await startApp({ phone, open: '/pages/index/index', answers })
  const runtime = app.phone.runtime!
  const restart = vi.fn()
  runtime.restart = restart
  const openUrl = vi.spyOn(runtime, 'openUrl').mockResolvedValue()
  const { checkAppUpdate } = await import('./check')
  // So long it looks for a page that can ask.
  await app.wait(1100)

  return {
    ...app,
    app,
    runtime,
    restart,
    openUrl,
    /** The app looks again each time. */
    async comeToFront() {
      void checkAppUpdate()
      await app.wait(100)
    },
    async askForUpdate() {
      void checkAppUpdate({ manualTrigger: true, forceRefresh: true })
      await app.wait(100)
    },
    /** Taps, and waits until the dialog has closed and a next one could be open. */
    async answer(text: string) {
      await app.tap(text)
      await app.wait(700)
    },
    runs: () => app.phone.device.system().packageVersion,
  }
}

it('asks for a newer build every six hours, and whenever the user wants to know', async () => {
  const { text, sees, comeToFront, askForUpdate, answer, wait, openUrl } = await start(newerBuild)
  expect(text()).toContain('发现新版本，建议立即更新。\n\n更新内容：\n- 更快')
  await comeToFront()
  const { isUpdatePopupBusy } = await import('./popup')
  expect(isUpdatePopupBusy()).toBe(true)
  await answer('稍后')
  expect({ 发现新版本: sees('发现新版本'), isUpdatePopupBusy: isUpdatePopupBusy() }).toEqual({
    发现新版本: false,
    isUpdatePopupBusy: false,
  })
  await comeToFront()
  expect(sees('发现新版本')).toBe(false)
  await askForUpdate()
  await answer('取消')

  await wait(6 * 3600_000)
  await comeToFront()
  await answer('立即更新')
  expect(openUrl).toHaveBeenCalledExactlyOnceWith('market://details?id=com.corvadi.pet', { app: undefined })
})

it('insists on a forced update, also when its page goes, and on one without a header', async () => {
  const { text, sees, wait, modules } = await start({ android: { ...newerBuild.android, force: true } })
  expect({ 立即更新: sees('立即更新'), 稍后: sees('稍后') }).toEqual({ 立即更新: true, 稍后: false })
  await modules.phone.reLaunch('/pages/doc/webview?url=none')
  await wait(1100)
  expect(text()).toContain('发现新版本，建议立即更新。\n\n• 更快')
  expect(sees('稍后')).toBe(false)
})

it.each<[ModelName & keyof AppUpdateInfo, PlatformUpdateInfo, string[]]>([
  ['android', { marketUrl: 'store://pet' }, ['store://pet', 'market://details?id=com.corvadi.pet', 'https://www.pawlyra.example/download']],
  ['harmony', { downloadUrl: '//cdn.example/pet' }, ['appmarket://details?id=com.corvadi.pet', 'https://cdn.example/pet']],
  ['ios', { appId: '7' }, ['itms-apps://apps.apple.com/app/id7', 'https://apps.apple.com/app/id7']],
])('goes on to the next address when no store opens: %s', async (phone, offered, addresses) => {
  const { answer, openUrl } = await start({ [phone]: { latestVersion: '6.2.0', ...offered } }, { phone })
  openUrl.mockRejectedValue(new Error('nothing opens it'))
  await answer('立即更新')
  expect(openUrl.mock.calls.map(([url]) => url)).toEqual(addresses)
})

it('installs a hot update and offers nothing else until it runs', async () => {
  const { app, answer, comeToFront, askForUpdate, sees, restart } = await start(newerPackage())
  await answer('立即热更新')
  await answer('稍后')
  expect(sees('更新将在下次启动后完成')).toBe(true)
  await comeToFront()
  await answer('立即重启')
  expect(restart).toHaveBeenCalledOnce()

  app.answer('GET /app/update-info', () => newerBuild)
  await askForUpdate()
  expect({ 发现新版本: sees('发现新版本'), 立即重启: sees('立即重启') }).toEqual({ 发现新版本: false, 立即重启: true })

  const restarted = await start(newerPackage(), { after: app })
  await restarted.askForUpdate()
  expect(restarted.sees('当前已是最新版本')).toBe(true)
  restarted.app.answer('GET /app/update-info', () => newerBuild)
  await restarted.askForUpdate()
  expect(restarted.sees('发现新版本')).toBe(true)
})

it('passes over a package that does not run after its restart', async () => {
  const { app } = await start({})
  app.phone.storage.set('app-update:pendingReload:android:wgt', { version: '6.1.1', timestamp: 1 })
  const offered = { wgt: { ...hotUpdate('6.1.1'), force: true } }
  const restarted = await start({ android: { ...newerBuild.android, ...offered } }, { after: app })
  const shown = () => ({ 立即重启: restarted.sees('立即重启'), 发现新版本: restarted.sees('发现新版本') })
  expect(shown()).toEqual({ 立即重启: false, 发现新版本: true })
  await restarted.answer('稍后')
  await restarted.askForUpdate()
  expect(shown()).toEqual({ 立即重启: false, 发现新版本: true })
})

it('tells how to restart where the app can not', async () => {
  const { runtime, answer, comeToFront, wait, sees } = await start(newerPackage())
  runtime.restart = undefined
  await answer('立即热更新')
  await answer('立即重启')
  expect(sees('请完全关闭应用后重新打开，以完成更新。')).toBe(true)
  await answer('知道了')
  await comeToFront()
  expect(sees('需要手动重启')).toBe(false)
  await wait(6 * 3600_000)
  await comeToFront()
  expect(sees('需要手动重启')).toBe(true)
})

it.each<[what: string, offered: HotUpdateInfo, downloads: number]>([
  ['another checksum', { artifact: hotUpdate('6.1.2').artifact }, 1],
  ['no checksum', { artifact: {} }, 0],
  ['no file', { downloadUrl: '/api/app/nothing' }, 0],
  ['no address', { downloadUrl: ' ' }, 0],
])('never installs a package with %s, and asks again', async (_, offered, downloads) => {
  const { requests, answer, comeToFront, sees, runs } = await start(newerPackage(offered))
  await answer('立即热更新')
  expect(sees('热更新失败，请稍后重试')).toBe(true)
  expect(requests('GET', '/app/packages/6.1.1')).toHaveLength(downloads)
  expect(runs()).toBe('6.1.0')
  await comeToFront()
  expect(sees('立即热更新')).toBe(true)
})

it('installs a silent update unasked, and then insists on the restart', async () => {
  const checksum = hotUpdate('6.1.1').artifact!.checksum!.toUpperCase()
  const { answer, sees, restart, runs } = await start(newerPackage({ silent: true, artifact: { checksum } }))
  expect({ runs: runs(), 立即重启: sees('立即重启'), 稍后: sees('稍后') }).toEqual({ runs: '6.1.1', 立即重启: true, 稍后: false })
  await answer('立即重启')
  expect(restart).toHaveBeenCalledOnce()
})
