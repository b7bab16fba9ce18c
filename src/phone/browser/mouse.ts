/** The nearest element, this one or around it, that scrolls sideways (X) or down (Y). */
function scrollerOf(start: EventTarget | null, way: 'X' | 'Y') {
  for (let one = start instanceof Element ? start : null; one; one = one.parentElement) {
    const isLonger = way === 'X' ? one.scrollWidth > one.clientWidth : one.scrollHeight > one.clientHeight
    if (isLonger && getComputedStyle(one)[`overflow${way}`] === 'auto') return one
  }
  return undefined
}

/** A mouse drags rows that scroll sideways, and its wheel scrolls the page also from beside the phone. */
export function bindMouseScrolling() {
  let row: Element | undefined
  let start = 0

  addEventListener('touchstart', ({ isTrusted, target, touches }) => {
    // The browser itself follows a real finger.
    row = isTrusted ? undefined : scrollerOf(target, 'X')
    start = (row?.scrollLeft ?? 0) + (touches[0]?.clientX ?? 0)
  })
  addEventListener('touchmove', ({ defaultPrevented, touches }) => {
    if (row && touches[0] && !defaultPrevented) row.scrollLeft = start - touches[0].clientX
  })
  addEventListener('wheel', ({ target, deltaY, ctrlKey }) => {
    if (ctrlKey) return
    if (target instanceof Element && target.closest('#phone')) return
    scrollerOf(document.elementFromPoint(innerWidth / 2, innerHeight / 2), 'Y')?.scrollBy(0, deltaY)
  })
}
