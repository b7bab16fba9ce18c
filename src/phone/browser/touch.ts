/** A mouse press counts as a touch, so that whatever is dragged on a phone can be dragged in a browser. */
export function bindMouseAsTouch() {
  let target: EventTarget | null = null

  const send = (type: string, mouse: MouseEvent) => {
    if (!target) return
    const point = { identifier: 0, target, clientX: mouse.clientX, clientY: mouse.clientY, pageX: mouse.pageX, pageY: mouse.pageY }
    const lifted = type === 'touchend' || type === 'touchcancel'
    const touch = new UIEvent(type, { bubbles: true, cancelable: true })
    Object.defineProperties(touch, {
      touches: { value: lifted ? [] : [point] },
      targetTouches: { value: lifted ? [] : [point] },
      changedTouches: { value: [point] },
    })
    // What the app does with a touch itself, the browser must not do with the mouse as well.
    if (!target.dispatchEvent(touch) && type === 'touchmove') mouse.preventDefault()
  }

  addEventListener(
    'mousedown',
    event => {
      if (event.button !== 0) return
      target = event.target
      send('touchstart', event)
    },
    true,
  )
  addEventListener('mousemove', event => target && send('touchmove', event), true)
  addEventListener(
    'mouseup',
    event => {
      send('touchend', event)
      target = null
    },
    true,
  )
  addEventListener('blur', () => (target = null))
}
