import { parseAddress, parseQuery } from '../pages/address'
import { followApp } from '../pages/stack'
import type { AppLifecycle, LaunchOptions } from '../types'

/** What stands before the "#" started the app, as a link from outside would. */
function launchOptions(): LaunchOptions {
  const { phone: _, ...query } = Object.fromEntries(
    Object.entries(parseQuery(location.search.slice(1))).map(([key, value]) => [key, decoded(value)]),
  )
  return { path: parseAddress(location.hash.slice(1)).route, query, href: location.href.split('#')[0] }
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

const showListeners: ((options: LaunchOptions) => void)[] = []
const hideListeners: (() => void)[] = []
const errorListeners: ((error: unknown) => void)[] = []

/** The user comes back to the app, or leaves it for another one. */
export function raiseVisibility(visible: boolean) {
  if (visible) for (const listener of showListeners) listener({})
  else {
    // First, so that what the app writes down and sends as it leaves knows of it.
    followApp(false)
    for (const listener of hideListeners) listener()
  }
}

/** Tells the app of a failure that no page caught. */
export function raiseAppError(error: unknown) {
  for (const listener of errorListeners) listener(error)
}

export function browserLifecycle(): AppLifecycle {
  const started = launchOptions()
  document.addEventListener('visibilitychange', () => raiseVisibility(document.visibilityState === 'visible'))
  addEventListener('error', event => {
    // A browser says so when rows are measured anew in the next frame, which is how long lists work.
    if (!event.message?.startsWith('ResizeObserver loop')) raiseAppError(event.error ?? event.message)
  })

  return {
    launchOptions: () => started,
    enterOptions: () => started,
    onShow(listener) {
      queueMicrotask(() => listener(started))
      showListeners.push(listener)
    },
    onHide: listener => void hideListeners.push(listener),
    onError: listener => void errorListeners.push(listener),
    onUnhandledRejection: listener => addEventListener('unhandledrejection', event => listener({ reason: event.reason })),
  }
}
