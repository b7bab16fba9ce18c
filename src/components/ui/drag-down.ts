import type { Ref } from 'vue'

/** Beyond this a sheet closes, in px. */
const DRAG_TO_CLOSE = 110

const touchY = (event: TouchEvent) => (event.touches[0] ?? event.changedTouches[0])?.clientY ?? 0

/**
 * Lets a finger pull a panel down by its handle. It moves the panel itself, past Vue: the content must not be drawn
 * anew for each step of the finger.
 */
export function useDragDown(panel: Readonly<Ref<HTMLElement | null>>, mayStart: () => boolean, close: () => void) {
  let drag: { from: number; offset: number } | undefined

  function start(event: TouchEvent) {
    if (mayStart()) drag = { from: touchY(event), offset: 0 }
  }

  function move(event: TouchEvent) {
    event.preventDefault()
    if (!drag || !panel.value) return
    drag.offset = Math.max(0, touchY(event) - drag.from)
    panel.value.style.transition = 'none'
    panel.value.style.transform = `translateY(${drag.offset}px)`
  }

  function end() {
    const far = drag && drag.offset > DRAG_TO_CLOSE
    stopDrag()
    if (far) close()
  }

  function stopDrag() {
    drag = undefined
    panel.value?.style.removeProperty('transition')
    panel.value?.style.removeProperty('transform')
  }

  return { stopDrag, handleListeners: { touchstart: start, touchmove: move, touchend: end, touchcancel: stopDrag } }
}
