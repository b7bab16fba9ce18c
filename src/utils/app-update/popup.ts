import { log, topPage } from '@/phone'
import { attempt } from '@/utils/attempt'
import { showAppModal } from '@/utils/device/feedback'

export interface UpdatePromptRequest {
  title: string
  message: string
  releaseNotes: string[]
  allowCancel: boolean
  confirmText: string
  cancelText: string
  /** Called once, with true when the user agreed. */
  resolve(confirmed: boolean): void
}

export interface UpdatePopup {
  /** False when it can't take the request. */
  push(request: UpdatePromptRequest): boolean
}

const HOST_WAIT = 1000
const HOST_CHECK = 80

type BusyListener = (busy: boolean) => void

/** Each page's header brings one; the page that appeared last is the last member. */
export const updatePopupHosts = new Set<UpdatePopup>()

export const getActiveUpdatePopup = (): UpdatePopup | undefined => [...updatePopupHosts].at(-1)
export const hasUpdatePopupHost = () => updatePopupHosts.size > 0

const updatePopupBusyListeners = new Set<BusyListener>()
let busyCount = 0

/** An update prompt is up or about to be: other pop-ups wait. */
export const isUpdatePopupBusy = () => busyCount > 0

export function beginUpdatePopupBusy() {
  busyCount += 1
  notifyBusyListeners()
}

export function endUpdatePopupBusy() {
  busyCount = Math.max(0, busyCount - 1)
  notifyBusyListeners()
}

function notifyBusyListeners() {
  for (const listener of updatePopupBusyListeners) attempt('监听 App 更新弹窗状态失败', () => listener(isUpdatePopupBusy()))
}

/** Tells the listener at once and at every change, until the returned operation is called. */
export function subscribeUpdatePopupBusy(listener: BusyListener): () => void {
  updatePopupBusyListeners.add(listener)
  attempt('同步 App 更新弹窗状态失败', () => listener(isUpdatePopupBusy()))
  return () => void updatePopupBusyListeners.delete(listener)
}

interface UpdateQuestion {
  title: string
  content: string
  confirmText: string
  /** Without it nothing but the update leads on: neither the back key nor a tap beside the dialog. */
  cancelText?: string
}

/** A page that is just opening brings one. */
async function waitForUpdatePopupHost() {
  for (let waited = 0; waited < HOST_WAIT && !hasUpdatePopupHost(); waited += HOST_CHECK)
    await new Promise(resolve => setTimeout(resolve, HOST_CHECK))
}

/** A page that goes takes its question along: nobody has answered it, so the next page asks. */
export async function askUntilAnswered(ask: () => Promise<boolean>): Promise<boolean> {
  await waitForUpdatePopupHost()
  const page = topPage()
  const confirmed = await ask()
  return confirmed || topPage() === page ? confirmed : askUntilAnswered(ask)
}

/** A dialog that can't be shown counts as declined. */
export async function confirmUpdate({ cancelText, ...question }: UpdateQuestion): Promise<boolean> {
  const optional = Boolean(cancelText)
  try {
    return (await showAppModal({ ...question, cancelText, showCancel: optional, dismissable: optional })).confirm
  } catch (error) {
    log.warn('the question about an update could not be shown', error)
    return false
  }
}
