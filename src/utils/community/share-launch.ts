import { entryAddress, log, navigateTo, now, phone, redirectTo, topPage, type LaunchOptions } from '@/phone'
import { readStorage, removeStorage, writeStorage } from '@/utils/device/storage'
import { apiPath } from '@/utils/paths'

import { readShareCodeFromOptions, shareLinkRequest, type ShareLaunchPayload } from './share-link'

/** The page of a share link that opened the app, until the launch page has made way for it. */
const PENDING_SHARE_TARGET_KEY = 'pending_share_target_url'
const SHARE_NAVIGATION_DELAY_MS = 120
const SHARE_LAUNCH_DEDUPE_MS = 1500

/**
 * The codes that were followed, and when; for ever while one still is. The phone keeps the link that started the app,
 * and each time the app comes to the front it is there again.
 */
const lastHandledShareAt = new Map<string, number>()

/** A link that opens the running app is followed again, but not when its show was quicker. */
export function bindShareLaunchEvents() {
  phone.runtime?.onReopen(() => {
    const launch = { url: phone.runtime?.launchArguments() }
    const { code } = readShareCodeFromOptions(launch)
    if (now() - (lastHandledShareAt.get(code) ?? 0) >= SHARE_LAUNCH_DEDUPE_MS) lastHandledShareAt.delete(code)
    void handleShareLaunch(launch)
  })
}

function readShareLaunchPayload(options: LaunchOptions): ShareLaunchPayload {
  const { lifecycle, runtime } = phone
  const launches = [options, lifecycle.launchOptions?.(), lifecycle.enterOptions?.(), { url: runtime?.launchArguments() }]
  const payloads = launches.map(readShareCodeFromOptions)
  return payloads.find(({ code }) => code) ?? { code: '', raw: '' }
}

/** Opens the page that a share link stands for. The user hears of no failure: the app has opened all the same. */
export async function handleShareLaunch(options: LaunchOptions = {}) {
  const { code } = readShareLaunchPayload(options)
  if (!code || lastHandledShareAt.has(code)) return
  lastHandledShareAt.set(code, Infinity)
  try {
    const link = await shareLinkRequest<{ appPath?: string } | null>({ url: apiPath`/share-links/${code}` })
    const path = normalizeAppPath(link?.appPath)
    if (!path) return void lastHandledShareAt.delete(code)
    lastHandledShareAt.set(code, now())
    navigateToShareTarget(path)
  } catch (error) {
    lastHandledShareAt.delete(code)
    log.warn('resolve share launch failed', { code, error })
  }
}

function navigateToShareTarget(url: string) {
  setTimeout(() => {
    const top = `/${topPage()?.route ?? ''}`
    if (top === '/' || top === entryAddress()) writeStorage(PENDING_SHARE_TARGET_KEY, url)
    else if (top === url.split('?')[0]) redirectTo(url).catch((error: unknown) => log.warn('redirect to share target failed', error))
    else void openShareTarget(url)
  }, SHARE_NAVIGATION_DELAY_MS)
}

/** Opens the page above the one on top, or in its place when nothing more fits above. */
export async function openShareTarget(url: string) {
  const replace = (pushing: unknown) =>
    redirectTo(url).catch((replacing: unknown) => log.warn('navigate to share target failed', { url, pushing, replacing }))
  await navigateTo(url).catch(replace)
}

export function normalizeAppPath(value: unknown): string {
  const path = String(value ?? '').trim()
  return !path || path.startsWith('/') ? path : `/${path}`
}

/** The page that still waits to be opened, once; empty when none does. */
export function consumePendingShareTarget(): string {
  const target = normalizeAppPath(readStorage(PENDING_SHARE_TARGET_KEY))
  removeStorage(PENDING_SHARE_TARGET_KEY)
  return target
}
