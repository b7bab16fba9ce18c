import { computed, ref, shallowRef, type Ref } from 'vue'

import { onPageScroll, onReady, onShow } from '@/phone'

import { getWindowMetrics } from './system'

export interface Row {
  key: string | number
  /** In px. */
  height: number
}

/** Drawn beyond each edge, in screens, so that a quick thumb meets no gap. */
const MARGIN = 1

/** The first row that ends below this offset. */
function rowAt(ends: number[], offset: number): number {
  let [low, high] = [0, ends.length]
  while (low < high) {
    const middle = (low + high) >> 1
    if (ends[middle]! > offset) high = middle
    else low = middle + 1
  }
  return low
}

/**
 * Draws of a long list only what is near the screen. The rows know their heights; the list's element takes the
 * whole height, and each drawn row stands at its `top`.
 */
export function useWindowedRows<One extends Row>(rows: Ref<One[]>, list: Ref<HTMLElement | null>) {
  const scrolled = ref(0)
  const screen = shallowRef(getWindowMetrics().windowHeight || 667)

  const ends = computed(() => {
    let end = 0
    return rows.value.map(({ height }) => (end += height))
  })

  /** Rows are exchanged in steps of half a screen, not at every event. */
  function measure() {
    screen.value = getWindowMetrics().windowHeight || screen.value
    const step = screen.value / 2
    const above = -(list.value?.getBoundingClientRect().top ?? 0)
    scrolled.value = Math.max(0, Math.floor(above / step) * step)
  }
  onPageScroll(measure)
  onReady(measure)
  onShow(measure)

  const visible = computed(() => {
    const first = rowAt(ends.value, scrolled.value - MARGIN * screen.value)
    const last = rowAt(ends.value, scrolled.value + (1.5 + MARGIN) * screen.value)
    return rows.value.slice(first, last + 1).map((row, index) => ({ row, top: ends.value[first + index]! - row.height }))
  })
  return { visible, height: computed(() => ends.value.at(-1) ?? 0) }
}
