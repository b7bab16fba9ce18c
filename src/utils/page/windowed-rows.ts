import { computed, onMounted, ref, type Ref } from 'vue'

import { onPageScroll } from '@/phone'
import { getWindowMetrics, unitsToPx } from '@/utils/device/system'

export interface Row {
  key: string | number
  /** In design units. */
  height: number
}

/** Drawn beyond each edge, in screens, so that a quick thumb meets no gap. */
const MARGIN = 1
/** Rows are exchanged at every so many design units: a few at a time, so that no frame has much to draw. */
const STEP = 240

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
 * whole height, and each drawn row stands at its `top`, all in design units.
 */
export function useWindowedRows<One extends Row>(rows: Ref<One[]>, list: Ref<HTMLElement | null>) {
  const scrolled = ref(0)
  const screen = ref(0)

  const ends = computed(() => {
    let end = 0
    return rows.value.map(({ height }) => (end += height))
  })

  function measure() {
    const unit = unitsToPx(1)
    const above = -(list.value?.getBoundingClientRect().top ?? 0) / unit
    scrolled.value = Math.floor(above / STEP) * STEP
    screen.value = (getWindowMetrics().windowHeight ?? 0) / unit
  }
  onMounted(measure)
  onPageScroll(measure)

  const visible = computed(() => {
    const margin = MARGIN * screen.value
    const first = rowAt(ends.value, scrolled.value - margin)
    const last = rowAt(ends.value, scrolled.value + STEP + screen.value + margin)
    return rows.value.slice(first, last + 1).map((row, index) => ({ row, top: ends.value[first + index]! - row.height }))
  })
  return { visible, height: computed(() => ends.value.at(-1) ?? 0) }
}
