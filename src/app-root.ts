import { startChat } from '@/utils/chat/start'
import { bindShareLaunchEvents, handleShareLaunch } from '@/utils/community/share-launch'
import { isIosApp } from '@/utils/device/platform'
import { writeStorage } from '@/utils/device/storage'
import { followOwners } from '@/utils/page/owner'
import { ensurePetSelection, resetPetSelectionSyncState } from '@/utils/pet/selection'
import { buildTrackerEvent, enqueueEvent, flushEventQueue, initTracker, persistEventQueue, refreshNetworkType } from '@/utils/tracker'
import { reportClientError } from '@/utils/tracker/error-report'

import { bus, firstLookOver, log, phone, preloadPictures, type LaunchOptions } from './phone'
import { fieldsOf } from './utils/record'
import { clipText } from './utils/text'

/** What the app does as a whole, whichever page is open. Called once, when the app starts. */
export function startAppRoot() {
  log.info('App Launch')
  record('app_launch')
  phone.runtime?.setBadge(0)
  bus.on('auth:logged-in', () => void ensurePetSelection(true))
  bus.on('auth:logged-in', sendReceipt)
  bus.on('auth:logged-out', resetPetSelectionSyncState)
  bus.on('petUpdated', () => void ensurePetSelection(true))
  bindShareLaunchEvents()
  startChat()
  // Without a network it couldn't be fetched any more.
  void firstLookOver.then(() => preloadPictures('/static/icons/network-unavailable.svg'))
  followOwners()

  const { lifecycle, network } = phone
  network.onChange(type => type !== 'none' && sendReceipt())
  lifecycle.onShow(comeToFront)
  lifecycle.onHide(goToBack)
  lifecycle.onError(error => reportClientError(error, { type: 'app.onError' }))
  lifecycle.onUnhandledRejection(rejection =>
    reportClientError(rejection, { type: 'app.onUnhandledRejection', extra: { keys: Object.keys(fieldsOf(rejection)).slice(0, 10) } }),
  )
}

function comeToFront(options: LaunchOptions = {}) {
  const scene = clipText(options.scene, 64)
  void refreshNetworkType()
  record('app_show', scene ? { scene } : undefined)

  void ensurePetSelection()
  keepInviteCode(options)
  void handleShareLaunch(options)
  sendReceipt()
  checkForUpdate().catch((error: unknown) => log.error('App 更新检测失败', error))
}

function goToBack() {
  record('app_hide')
  persistEventQueue()
  void flushEventQueue({ immediate: true })
  log.info('App Hide')
}

/** Nothing that goes wrong with it may keep the app from starting. */
function record(name: string, props?: Record<string, unknown>) {
  try {
    initTracker()
    enqueueEvent(buildTrackerEvent(name, { eventType: 'auto', props }))
  } catch (error) {
    log.warn(`the event "${name}" could not be recorded`, error)
  }
}

async function checkForUpdate() {
  await firstLookOver
  const { checkAppUpdate } = await import('@/utils/app-update/check')
  await checkAppUpdate()
}

/** What Apple was paid for while the backend couldn't be reached. */
function sendReceipt() {
  if (!isIosApp()) return
  firstLookOver
    .then(() => import('@/utils/mall/apple-receipt'))
    .then(receipts => receipts.sendOpenReceipt())
    .catch((error: unknown) => log.error('an Apple payment could not be handed in', error))
}

/** Whoever signs in next was invited by it. */
function keepInviteCode({ query }: LaunchOptions) {
  const code = query?.invite_code?.trim()
  if (code) writeStorage('invite_code', code)
}
