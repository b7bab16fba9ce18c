import type { Directive } from 'vue'

const HELD = 450
/** How far a resting finger may slip, in px. */
const SLIP = 10

type Run = () => void
const runs = new WeakMap<HTMLElement, Run>()

/** `v-long-press="run"`: a finger that rests on the element, or the browser's menu key. The click after a long press is swallowed. */
export const vLongPress: Directive<HTMLElement, Run> = {
  mounted(element, { value }) {
    runs.set(element, value)
    let timer: ReturnType<typeof setTimeout> | undefined
    let start: Touch | undefined
    let held = false

    function press() {
      clearTimeout(timer)
      if (held) return
      held = start !== undefined
      runs.get(element)?.()
    }
    function lift() {
      clearTimeout(timer)
      start = undefined
    }

    element.addEventListener(
      'touchstart',
      ({ touches }) => {
        lift()
        held = false
        if (touches.length !== 1) return
        start = touches[0]
        timer = setTimeout(press, HELD)
      },
      { passive: true },
    )
    element.addEventListener(
      'touchmove',
      ({ touches: [now] }) => {
        if (start && now && Math.hypot(now.clientX - start.clientX, now.clientY - start.clientY) > SLIP) clearTimeout(timer)
      },
      { passive: true },
    )
    element.addEventListener('touchend', lift)
    element.addEventListener('touchcancel', lift)
    element.addEventListener('contextmenu', event => {
      event.preventDefault()
      press()
    })
    element.addEventListener(
      'click',
      event => {
        if (!held) return
        held = false
        event.preventDefault()
        event.stopImmediatePropagation()
      },
      true,
    )
  },
  updated: (element, { value }) => void runs.set(element, value),
}
