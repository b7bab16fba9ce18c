/** In ms: somebody who waits for a tap to work taps again after 600 at the latest, without a look at what has come. */
const UNSEEN = 650
/** A double tap, in ms. */
const DOUBLE = 300
/** So long after a tap something may still come of it, and so often its place is looked at, in ms. */
const LATE = 3000
const LOOK = 100
/** Taps less far apart, in px, are at one place. */
const NEAR = 24

const CONTROLS = 'button, a, label, input, textarea, [role], article'

const controlOf = (element: Element | null) => element?.closest(CONTROLS) ?? element
const controlAt = ({ x, y }: { x: number; y: number }) => controlOf(document.elementFromPoint(x, y))

function tapOf(click: MouseEvent) {
  const control = controlOf(click.target as Element)!
  const { left, right, top, bottom } = control.getBoundingClientRect()
  // Browsers lead a finger that has just missed a button to it.
  const place = { x: Math.max(left + 1, Math.min(click.clientX, right - 1)), y: Math.max(top + 1, Math.min(click.clientY, bottom - 1)) }
  const name = control.getAttribute('aria-label') ?? control.textContent
  return { ...place, control, name, page: control.closest('.page'), at: click.timeStamp, there: controlAt(place) }
}
/** Something else came there at `came`. */
type Tap = ReturnType<typeof tapOf> & { came?: number }

const isNear = (one: { x: number; y: number }, other: { x: number; y: number }) => Math.hypot(one.x - other.x, one.y - other.y) < NEAR

function isUnseen(tap: Tap, last: Tap): boolean {
  if (last.came === undefined || tap.control === last.control) return false
  // Whoever goes back several pages taps one arrow after the other.
  const isSameElsewhere = tap.page !== last.page && tap.name === last.name
  return isSameElsewhere ? tap.at - last.at < DOUBLE : tap.at - last.came < UNSEEN
}

/** A further tap at one place was meant for what lay there at the first, unless there was time to see what has come since. */
export function dropSecondTaps() {
  let last: Tap | undefined
  const forget = () => void (last = undefined)

  function look() {
    const there = last && controlAt(last)
    if (last && there !== last.there) Object.assign(last, { there, came: performance.now() })
  }

  function watch(tap: Tap) {
    if (tap !== last) return
    look()
    if (performance.now() - tap.at > LATE) forget()
    else setTimeout(watch, LOOK, tap)
  }

  function drop(click: MouseEvent) {
    // The keyboard and screen readers tap at no place.
    if (!click.detail) return
    look()
    const tap = tapOf(click)
    // Browsers count the double clicks of a mouse themselves.
    const isSingle = (click as PointerEvent).pointerType === 'mouse' && click.detail === 1
    if (last && !isSingle && isNear(tap, last) && isUnseen(tap, last)) {
      // Whoever taps on and on takes it for what lay there first. Steps with the same button come one after the other.
      if (tap.name !== last.name) last.at = last.came = tap.at
      click.preventDefault()
      click.stopImmediatePropagation()
      return
    }
    // Whoever taps beside a sheet closes it for what lies below.
    last = tap.name && tap.control.matches(CONTROLS) ? tap : undefined
    watch(tap)
  }
  addEventListener('click', drop, true)

  // Whoever scrolls, swipes or types since then has looked.
  addEventListener('pointermove', move => last && (isNear(move, last) || forget()), true)
  for (const type of ['pointercancel', 'input']) addEventListener(type, forget, true)
}
