/** Runs in the page: notes how long each frame takes from now on, and how far the page at `route` is scrolled then. */
export function watchScroll(route) {
  const seen = { frames: [], over: false }
  const scroller = document.querySelector(`[data-page="${route}"] .page__scroller`)
  let last = 0

  function frame(now) {
    if (last) seen.frames.push({ time: now - last, at: scroller.scrollTop })
    last = now
    if (!seen.over) requestAnimationFrame(frame)
  }
  requestAnimationFrame(frame)
  return seen
}

/**
 * Runs in the page: notes the longest frame from now on and, after a tap, how long it took until the page at `route` was
 * there: until its title or a post was painted and in view, which takes a page that slides in a few frames more.
 */
export function watchTap(route) {
  const seen = { longest: 0, opened: 0, over: false }
  const stack = document.querySelector('.page-stack')
  let tapped = 0
  let last = 0
  addEventListener('pointerup', ({ timeStamp }) => (tapped = timeStamp), { capture: true, once: true })

  function isThere() {
    const page = [...stack.children].find(({ dataset }) => dataset.page === route)
    // The page above covers what is right of its edge, also while it slides away.
    const edge = page?.nextElementSibling?.getBoundingClientRect().left ?? innerWidth
    if (!page || edge <= 0) return false
    const isInView = element => {
      const { top, bottom, left } = element.getBoundingClientRect()
      return left < edge && bottom > 0 && top < innerHeight && element.textContent !== ''
    }
    return [...page.querySelectorAll('h1, article')].findLast(isInView) !== undefined
  }

  const { port1, port2 } = new MessageChannel()
  port1.onmessage = () => (seen.opened ||= performance.now() - tapped)

  function frame(now) {
    if (last) seen.longest = Math.max(seen.longest, now - last)
    last = now
    // The message arrives when the frame has been painted.
    if (tapped && !seen.opened && isThere()) port2.postMessage(null)
    if (!seen.over) requestAnimationFrame(frame)
  }
  requestAnimationFrame(frame)
  return seen
}
