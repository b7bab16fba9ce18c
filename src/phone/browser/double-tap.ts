/** In ms: somebody who waits for a tap to work taps again after 600 at the latest, without a look at what has come. */
const UNSEEN = 650
/** Whoever taps on and on has seen it by then, in ms. */
const SURELY_SEEN = 1500
/** A double tap, in ms. */
const DOUBLE = 300
/** So long after a tap something may still come of it, and so often its place is looked at, in ms. */
const LATE = 5000
const LOOK = 100
/** Taps less far apart, in px, are at one place: a thumb wanders. */
const NEAR = 48
/** So far around a tap, in px, its neighbours are looked for. */
const AROUND = [-32, 0, 32]

const CONTROLS = 'button, a, label, input, textarea, [role], article'
/** They do nothing that the next tap can't take back: they turn pages, or wait for a text. */
const HARMLESS = 'input, textarea, [role="tab"], [data-again="soon"]'
/** Each tap does it to something else, although the button stays. */
const RENEWED = '[data-again="later"]'

interface Tap {
  x: number
  y: number
  at: number
  control: Element
  /** What could be seen around there, and all that lay there, also below a sheet. */
  seen: Set<Element | undefined>
  below: Set<Element>
  /** What can be tapped there now. */
  there?: Element
  /** When something else than before was first seen there. */
  came?: number
  /** The latest further tap that didn't count. */
  again: number
}

const controlOf = (element: Element) => element.closest(CONTROLS) ?? element

/** Nothing while a button still waits for something. */
const readyControlOf = (element: Element | null | undefined) => (element && !element.closest(':disabled') ? controlOf(element) : undefined)

function tapOf({ target, clientX, clientY, timeStamp: at }: MouseEvent): Tap {
  const control = controlOf(target as Element)
  const { left, right, top, bottom } = control.getBoundingClientRect()
  // Browsers lead a finger that has just missed a button to it.
  const [x, y] = [Math.max(left + 1, Math.min(clientX, right - 1)), Math.max(top + 1, Math.min(clientY, bottom - 1))]
  const around = AROUND.flatMap(across => AROUND.map(down => document.elementsFromPoint(x + across, y + down)))
  const below = new Set(around.flat())
  // Whoever taps beside a sheet closes it for what lies below.
  const seen = control.matches(CONTROLS) ? new Set(around.map(([uppermost]) => readyControlOf(uppermost))) : below
  return { x, y, at, control, seen, below, there: readyControlOf(document.elementFromPoint(x, y)), again: at }
}

function isUnseen(control: Element, at: number, first: Tap): boolean {
  const isRenewed = control === first.control && control.matches(RENEWED)
  if (!isRenewed && (first.came === undefined || first.seen.has(control))) return false
  if (control.matches(HARMLESS)) return at - first.at < DOUBLE
  // A sheet that closes shows what the user knows.
  const since = first.below.has(control) ? first.at : (first.came ?? first.at)
  return at - since < (at - first.again < UNSEEN ? SURELY_SEEN : UNSEEN)
}

/** A further tap at one place was meant for what lay there at the first, unless there was time to see what has come since. */
export function dropSecondTaps() {
  let first: Tap | undefined
  const forget = () => void (first = undefined)
  const isNear = ({ clientX, clientY }: MouseEvent) => first && Math.hypot(clientX - first.x, clientY - first.y) < NEAR

  function look() {
    const there = first && readyControlOf(document.elementFromPoint(first.x, first.y))
    if (first && there !== first.there) Object.assign(first, { there, came: performance.now() })
  }

  function watch(tap: Tap) {
    if (tap !== first) return
    look()
    if (performance.now() - tap.at > LATE) forget()
    else setTimeout(watch, LOOK, tap)
  }

  function drop(click: MouseEvent) {
    // The keyboard and screen readers tap at no place.
    if (!click.detail) return
    look()
    // Browsers count the double clicks of a mouse themselves.
    const isSingle = (click as PointerEvent).pointerType === 'mouse' && click.detail === 1
    if (first && !isSingle && isNear(click) && isUnseen(controlOf(click.target as Element), click.timeStamp, first)) {
      first.again = click.timeStamp
      click.preventDefault()
      click.stopImmediatePropagation()
      return
    }
    first = tapOf(click)
    setTimeout(watch, LOOK, first)
  }
  addEventListener('click', drop, true)

  // Whoever scrolls, swipes or types since then has looked.
  addEventListener('pointermove', move => isNear(move) || forget(), true)
  for (const type of ['pointercancel', 'input']) addEventListener(type, forget, true)
}
