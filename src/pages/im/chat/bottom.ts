import { nextTick, onBeforeUnmount } from 'vue'

import { onPageScroll, useScrollPage } from '@/phone'

const NEAR = 40
const DEFER = 30
const REPEAT = 80

interface How {
  defer?: boolean
  /** Also when the user reads further up. */
  force?: boolean
  /** Rows are measured only when they are drawn, so the end can move once more. */
  repeat?: number
}

/** Keeps the newest message in view for whoever reads at the end of the thread. */
export function useThreadBottom() {
  const { toEnd, below } = useScrollPage()
  let isNearBottom = true
  let top = 0
  let height = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  const clearBottomScrollTimers = () => clearTimeout(timer)

  // New messages move the end, and rows that get their height the place: only who scrolls up has left it.
  onPageScroll(({ scrollTop }) => {
    const newHeight = scrollTop + below()
    if (below() <= NEAR) isNearBottom = true
    else if (top - scrollTop > Math.abs(newHeight - height)) isNearBottom = false
    top = scrollTop
    height = newHeight
  })
  onBeforeUnmount(clearBottomScrollTimers)

  async function scrollToBottom({ defer = false, force = false, repeat = 0 }: How = {}) {
    clearBottomScrollTimers()
    // The text field shrinks right after a message is sent, and asks too.
    if (force) isNearBottom = true
    await nextTick()
    const step = (left: number) => {
      if (!force && !isNearBottom) return
      toEnd()
      if (left > 0) timer = setTimeout(() => step(left - 1), REPEAT)
    }
    if (defer) timer = setTimeout(() => step(repeat), DEFER)
    else step(repeat)
  }
  return { scrollToBottom }
}
