const TOUCHES: Record<string, string> = {
  pointerdown: 'touchstart',
  pointermove: 'touchmove',
  pointerup: 'touchend',
  pointercancel: 'touchcancel',
}

/** A mouse press counts as a touch, so that whatever is dragged on a phone can be dragged in a browser. */
export function bindMouseAsTouch() {
  let target: EventTarget | null = null

  function follow(mouse: PointerEvent) {
    // A real touch moves a pointer too.
    if (mouse.pointerType !== 'mouse') return
    if (mouse.type === 'pointerdown') target = mouse.button === 0 ? mouse.target : null
    if (!target) return
    const point = { identifier: 0, target, clientX: mouse.clientX, clientY: mouse.clientY, pageX: mouse.pageX, pageY: mouse.pageY }
    const pressed = mouse.type === 'pointerdown' || mouse.type === 'pointermove'
    const touch = new UIEvent(TOUCHES[mouse.type]!, { bubbles: true, cancelable: true })
    Object.defineProperties(touch, {
      touches: { value: pressed ? [point] : [] },
      targetTouches: { value: pressed ? [point] : [] },
      changedTouches: { value: [point] },
    })
    target.dispatchEvent(touch)
    if (!pressed) target = null
  }

  for (const type of Object.keys(TOUCHES)) addEventListener(type, event => follow(event as PointerEvent), true)
  // A browser would carry a picture or a link away.
  addEventListener('dragstart', event => event.preventDefault())
}
