import { onBeforeUnmount, onUnmounted, watch } from 'vue'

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

/** `above` all pages lies what the phone itself draws. */
const closers: (Closer & { above: boolean })[] = []
/** Steps of a page that back goes through once nothing lies over it any more. */
const steps = new Set<Closer & { isOn(): boolean }>()

const uppermost = (): Closer | undefined => {
  const page = topPage()
  return closers.findLast(closer => closer.above || closer.page === page) ?? [...steps].findLast(step => step.page === page && step.isOn())
}

/** Ends what back ends before it leaves the page; false when there is nothing. */
export function closeUppermost(): boolean {
  const closer = uppermost()
  closer?.close()
  return closer !== undefined
}

/**
 * What lies over the page (a sheet, a dialog) closes first when the user goes back or presses Escape. Without a `page` the
 * phone itself draws it: it belongs to the page on top, and closes too when another one covers that or takes its place.
 * Answers how to let go again.
 */
export function onBackKey(close: () => void, page?: PageRecord): () => void {
  const closer = { page: page ?? topPage(), close, above: !page }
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

/** How many entries of ours lie below the current one. */
let depth = 0
/** Of the history, when we last added to it: what it has grown by since comes from a frame. */
let length = 0

/** What an entry keeps for a reload; one of an older release is its depth alone. */
const entryState = () => ({ depth, below: openPages().slice(0, -1).map(addressOf) })
const depthOf = (state: ReturnType<typeof entryState> | number | null) => (typeof state === 'number' ? state : state?.depth)

function addEntry() {
  depth += 1
  history.pushState(entryState(), '')
  length = history.length
}

/**
 * Browsers pass over the whole app once it has added an entry that no touch led to. So neither a press of back nor a
 * reload adds any: each touch brings those for the pages below, for what it opens itself and for a dialog over that.
 */
function stockUp() {
  while (depth < openPages().length + 2) addEntry()
}

const nameEntry = () => history.replaceState(entryState(), '', address())

/**
 * A web page adds entries of its own, and back would go through them first, even when its frame is gone. Ours cover
 * them, and all are left behind with the frame. Answers what to call when the frame has loaded.
 */
export function useFrameEntries(): () => void {
  const page = usePage()
  const before = depth
  // Older iPhones lack it: there back goes through what a frame has left.
  const key = window.navigation?.currentEntry?.key

  function cover() {
    // What loads after a press of back, or before any touch, isn't covered: no touch would have led to that.
    if (topPage() !== page || navigator.userActivation?.hasBeenActive === false) return
    addEntry()
    // For a second press, while the page is still on its way out.
    addEntry()
  }
  // A web page can add entries without loading anything.
  const looking = setInterval(() => history.length > length && cover(), 100)
  onUnmounted(() => {
    clearInterval(looking)
    // Browsers keep the last fifty entries only: the one before the frame can be gone.
    if (!key || depth <= before || !navigation.entries().some(entry => entry.key === key)) return
    depth = before
    navigation.traverseTo(key).committed?.catch(() => {})
  })
  return cover
}

/** The browser's back button is the phone's back key: each press goes down one entry. The address names the page on top. */
export function bindBackKey() {
  depth = depthOf(history.state) ?? 0
  if (!history.state) {
    nameEntry()
    stockUp()
  }
  addEventListener('click', stockUp, true)
  watch(stack, () => {
    for (const { close } of closers.filter(({ above, page }) => above && page !== topPage())) close()
    // The address can wait until the page is drawn.
    setTimeout(nameEntry)
  })

  addEventListener('popstate', ({ state }) => {
    const named = location.hash.slice(1)
    const before = depth
    // Without a state, somebody has changed the address of the open app.
    depth = depthOf(state) ?? depth + 1
    // While the first page loads, only the entry knows the pages below.
    if (topPage()) nameEntry()
    if (state === null && canOpen(named)) void reLaunch(named, openPages().map(addressOf))
    if (depth < before) void pressBack()
  })
  addEventListener('keydown', event => {
    if (event.key === 'Escape' && !event.isComposing) uppermost()?.close()
  })
}

/** The way back can take its time: a page below may have to open anew. */
let goingBack = false

async function pressBack() {
  // A press that leaves the page where it is gives its entry back, or the next ones would leave the app early.
  if (closeUppermost()) return history.forward()
  // Right after a tap that opens a page, back takes the tap back; it doesn't leave the app, nor while the first page loads.
  const staysHere = isOpening() || (!topPage()?.flags.quit && openPages().length !== 1)
  // Each entry of ours leads here once more, and the first one out of the app.
  if (!staysHere) return history.back()
  if (goingBack) return history.forward()
  goingBack = true
  await navigateBack().catch(() => history.forward())
  goingBack = false
}
