import type { Directive } from 'vue'

const HELD = 450
/** How far a resting finger may slip, in px. */
const SLIP = 10

type Run = () => void
const runs = new WeakMap<HTMLElement, Run>()

const NEXT = ['click', 'touchstart', 'keydown']

/** The click of the finger that is lifted lands on what the long press has opened. Not every browser sends one. */
function swallowClick() {
  function hear(event: Event) {
    for (const type of NEXT) removeEventListener(type, hear, true)
    if (event.type !== 'click') return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of NEXT) addEventListener(type, hear, true)
}

/** `v-long-press="run"`: a finger that rests on the element, or the browser's menu key. */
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
      if (held) swallowClick()
      runs.get(element)?.()
    }
    function lift() {
      clearTimeout(timer)
      start = undefined
      held = false
    }

    element.addEventListener(
      'touchstart',
      ({ touches }) => {
        lift()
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
  },
  updated: (element, { value }) => void runs.set(element, value),
}
