import { now, onHide } from '@/phone'
import { hideAppLoading, showAppLoading } from '@/utils/device/feedback'

const PATIENCE = 1200
const LEAST_SHOWN = 800
const MOST_SHOWN = 15_000

/** Covers the page while a position is long in coming. What comes soon shows nothing, and what shows doesn't flash. */
export function useLocationOverlay() {
  let timer: ReturnType<typeof setTimeout> | undefined
  let shownAt: number | undefined

  function showLocationLoading() {
    clearTimeout(timer)
    if (shownAt !== undefined) return
    timer = setTimeout(() => {
      shownAt = now()
      void showAppLoading({ title: '正在获取位置...', mask: true, timeoutMs: MOST_SHOWN })
    }, PATIENCE)
  }

  function hideLocationLoading({ immediate = false } = {}) {
    clearTimeout(timer)
    if (shownAt === undefined) return
    const left = immediate ? 0 : shownAt + LEAST_SHOWN - now()
    if (left > 0) timer = setTimeout(close, left)
    else close()
  }

  function close() {
    shownAt = undefined
    void hideAppLoading()
  }

  onHide(() => hideLocationLoading({ immediate: true }))

  return { showLocationLoading, hideLocationLoading }
}
