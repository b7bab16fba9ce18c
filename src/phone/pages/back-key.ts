import { onBeforeUnmount, watch } from 'vue'

import { usePage } from './hooks'
import { addressOf, canOpen, isOpening, navigateBack, openPages, reLaunch, stack, topPage, type PageRecord } from './stack'

/** Once the app has left its entry page, a reload must not follow again the link that started it. */
function address(): string {
  const top = topPage()
  if (!top) return location.hash
  const phone = new URLSearchParams(location.search).get('phone')
  const launch = top.flags.entry ? location.search : phone ? `?phone=${phone}` : ''
  return `${location.pathname}${launch}#${addressOf(top)}`
}

interface Closer {
  page: PageRecord | undefined
  close(): void
}

const closers: Closer[] = []
/** Steps of a page that back goes through once nothing lies over it any more. */
const steps = new Set<Closer & { isOn(): boolean }>()

const uppermost = (): Closer | undefined => {
  const page = topPage()
  return closers.findLast(closer => closer.page === page) ?? [...steps].findLast(step => step.page === page && step.isOn())
}

/** Ends what back ends before it leaves the page; false when there is nothing. */
export function closeUppermost(): boolean {
  const closer = uppermost()
  closer?.close()
  return closer !== undefined
}

/**
 * What lies over the page (a sheet, a dialog) closes first when the user goes back or presses Escape. Answers how to
 * let go again.
 */
export function onBackKey(close: () => void): () => void {
  const closer = { page: topPage(), close }
  closers.push(closer)
  return () => {
    const index = closers.indexOf(closer)
    if (index >= 0) closers.splice(index, 1)
  }
}

/** While `isOn` holds, going back ends that (choosing photos, say) and the page stays. */
export function useBackEnds(isOn: () => boolean, close: () => void) {
  const step = { page: usePage(), isOn, close }
  steps.add(step)
  onBeforeUnmount(() => steps.delete(step))
}

/**
 * The browser's back button is the phone's back key. The history holds two entries of ours: arriving at the
 * lower one means that back was pressed, and the upper one is put back. The address names the page on top.
 */
export function bindBackKey() {
  if (history.state !== 'top') {
    history.replaceState('below', '')
    history.pushState('top', '')
  }
  // The address can wait until the page is drawn.
  watch(stack, () => setTimeout(() => history.replaceState('top', '', address())))

  addEventListener('popstate', event => {
    if (event.state === null && canOpen(location.hash.slice(1))) void reLaunch(location.hash.slice(1))
    if (event.state !== 'below') return
    const closer = uppermost()
    // Right after a tap that opens a page, back takes the tap back; it doesn't leave the app.
    if (!closer && !isOpening() && (topPage()?.flags.quit || openPages().length < 2)) {
      history.back()
      return
    }
    history.pushState('top', '', address())
    if (closer) closer.close()
    else void navigateBack()
  })
  addEventListener('keydown', event => {
    if (event.key === 'Escape' && !event.isComposing) uppermost()?.close()
  })
}
