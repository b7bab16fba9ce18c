import { ref } from 'vue'

import { onPageScroll, onShow } from '@/phone'

const ALWAYS_SHOWN = 24
const STAYS_UNTIL = 80
const LEAST_MOVE = 8
/** Where the header has its full colour. */
const FULL = 150

/** The header leaves when the reader goes down the feed, and comes back on the way up. */
export function useHidingHeader() {
  const scrollTop = ref(0)
  const visible = ref(true)
  let last = 0

  onShow(() => (visible.value = true))

  onPageScroll(event => {
    const top = Math.max(0, event.scrollTop)
    const moved = top - last
    if (top <= ALWAYS_SHOWN) visible.value = true
    else if (Math.abs(moved) >= LEAST_MOVE) visible.value = moved < 0 || (visible.value && top <= STAYS_UNTIL)
    last = top
    // Beyond this nothing in the header changes, so it isn't drawn anew.
    scrollTop.value = Math.min(top, FULL)
  })

  return { scrollTop, visible }
}
