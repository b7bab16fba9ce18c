import { watch } from 'vue'

import { addressOf, canOpen, navigateBack, openPages, reLaunch, stack, topPage } from './stack'

type Closer = () => void

const closers: Closer[] = []

/** What lies over the page (a sheet, a dialog) closes first when the user goes back. Answers how to let go again. */
export function onBackKey(close: Closer): () => void {
  closers.push(close)
  return () => {
    const index = closers.indexOf(close)
    if (index >= 0) closers.splice(index, 1)
  }
}

/**
 * The browser's back button is the phone's back key. The history holds two entries of ours: arriving at the
 * lower one means that back was pressed, and the upper one is put back. The address names the page on top.
 */
export function bindBackKey() {
  const address = () => (topPage() ? `#${addressOf(topPage()!)}` : location.hash)

  if (history.state !== 'top') {
    history.replaceState('below', '')
    history.pushState('top', '')
  }
  watch(stack, () => history.replaceState('top', '', address()))

  addEventListener('popstate', event => {
    if (event.state === null && canOpen(location.hash.slice(1))) void reLaunch(location.hash.slice(1))
    if (event.state !== 'below') return
    const close = closers.at(-1)
    if (!close && openPages().length < 2) {
      history.back()
      return
    }
    history.pushState('top', '', address())
    if (close) close()
    else void navigateBack()
  })
}
