const TOUCHES: Record<string, string> = {
  pointerdown: 'touchstart',
  pointermove: 'touchmove',
  pointerup: 'touchend',
  pointercancel: 'touchcancel',
}

/** From here on, in px, a press is a drag. */
const DRAG = 10

/** A mouse press counts as a touch, so that whatever is dragged on a phone can be dragged in a browser. */
export function bindMouseAsTouch() {
  let press: PointerEvent | undefined
  let dragged = false

  function follow(mouse: PointerEvent) {
    if (mouse.type === 'pointerdown') dragged = false
    // A real touch moves a pointer too.
    if (mouse.pointerType !== 'mouse') return
    if (mouse.type === 'pointerdown') press = mouse.button === 0 ? mouse : undefined
    if (!press?.target) return
    const { target, clientX, clientY } = press
    if (Math.hypot(mouse.clientX - clientX, mouse.clientY - clientY) > DRAG) dragged = true

    const point = { identifier: 0, target, clientX: mouse.clientX, clientY: mouse.clientY, pageX: mouse.pageX, pageY: mouse.pageY }
    const pressed = mouse.type === 'pointerdown' || mouse.type === 'pointermove'
    const touch = new UIEvent(TOUCHES[mouse.type]!, { bubbles: true, cancelable: true })
    Object.defineProperties(touch, {
      touches: { value: pressed ? [point] : [] },
      targetTouches: { value: pressed ? [point] : [] },
      changedTouches: { value: [point] },
    })
    target.dispatchEvent(touch)
    if (!pressed) press = undefined
  }

  /** A finger that was dragged taps nothing where it is lifted. A click of the keyboard has no detail. */
  function dropAfterDrag(click: MouseEvent) {
    if (!dragged || !click.detail) return
    click.preventDefault()
    click.stopImmediatePropagation()
  }

  for (const type of Object.keys(TOUCHES)) addEventListener(type, event => follow(event as PointerEvent), true)
  addEventListener('click', dropAfterDrag, true)
  // A browser would carry a picture or a link away.
  addEventListener('dragstart', event => event.preventDefault())
}
