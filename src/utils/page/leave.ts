import { pageTable } from '@/config/pages'
import { navigateBack, onUnload, openPages, redirectTo, switchTab } from '@/phone'
import { showAppToast } from '@/utils/device/feedback'

import { usePageTimers } from './timers'

const HOME = '/pages/index/index'

/** Back to the page below; when none lies below, to the fallback, or home where that can't be opened. */
export async function goBack(fallback = HOME) {
  if (openPages().length > 1) return navigateBack()
  const isTab = pageTable[fallback.slice(1)]?.tab !== undefined
  return (isTab ? switchTab : redirectTo)(fallback).catch(() => switchTab(HOME))
}

/** For a page that can't go on: it says why, and leaves so many ms later. */
export function useLeaveLater(fallback?: string) {
  const timers = usePageTimers()
  let isLeft = false
  onUnload(() => (isLeft = true))
  return (why: string, after: number, type: 'error' | 'warning' | 'info' = 'warning') => {
    if (isLeft) return
    void showAppToast({ title: why, type })
    timers.after(after, () => void goBack(fallback))
  }
}
