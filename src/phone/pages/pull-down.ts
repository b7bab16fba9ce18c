import { ref, type Ref } from 'vue'

import { log } from '../log'
import { call, type PageRecord } from './stack'

const MOST = 120
const ENOUGH = 72
const REST = 96
const SHORTEST_SPIN = 400

/** The pull at the top of a page: follows the finger, and refreshes when it was pulled far enough. */
export function usePullDown(page: PageRecord, scroller: Ref<HTMLElement | null>) {
  const offset = ref(0)
  const refreshing = ref(false)
  let from: { x: number; y: number } | undefined

  function start(event: TouchEvent) {
    const touch = event.touches[0]
    const atTop = (scroller.value?.scrollTop ?? 1) <= 0
    from = touch && atTop && !refreshing.value ? { x: touch.clientX, y: touch.clientY } : undefined
  }

  function move(event: TouchEvent) {
    const touch = event.touches[0]
    if (!from || !touch) return
    const down = touch.clientY - from.y
    if (offset.value === 0 && (down < 6 || Math.abs(touch.clientX - from.x) > down)) {
      if (down < 0) from = undefined
      return
    }
    if (event.cancelable) event.preventDefault()
    offset.value = Math.max(1, Math.min(MOST, down * 0.5))
  }

  async function end() {
    if (!from) return
    from = undefined
    if (offset.value < ENOUGH) {
      offset.value = 0
      return
    }
    await refresh()
  }

  async function refresh() {
    refreshing.value = true
    offset.value = REST
    const shown = new Promise(resolve => setTimeout(resolve, SHORTEST_SPIN))
    const outcomes = await Promise.allSettled(call(page, 'pullDownRefresh'))
    for (const outcome of outcomes) if (outcome.status === 'rejected') log.error('a refresh failed', outcome.reason)
    await shown
    refreshing.value = false
    offset.value = 0
  }

  const listeners = page.flags.pull ? { touchstart: start, touchmove: move, touchend: end, touchcancel: end } : {}
  return { offset, refreshing, listeners }
}
