import { parseAddress, parseQuery } from '../pages/address'
import type { AppLifecycle, LaunchOptions } from '../types'

type Listener = (value: never) => void

/** What stands before the "#" started the app, as a link from outside would. */
function launchOptions(): LaunchOptions {
  const { phone: _, ...query } = Object.fromEntries(
    Object.entries(parseQuery(location.search.slice(1))).map(([key, value]) => [key, decoded(value)]),
  )
  return { path: parseAddress(location.hash.slice(1)).route, query, href: location.href }
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

const errorListeners: ((error: unknown) => void)[] = []

/** Tells the app of a failure that no page caught. */
export function raiseAppError(error: unknown) {
  for (const listener of errorListeners) listener(error)
}

export function browserLifecycle(): AppLifecycle {
  const started = launchOptions()
  const whenVisible = (visible: boolean, listener: Listener, value?: unknown) =>
    document.addEventListener('visibilitychange', () => {
      if ((document.visibilityState === 'visible') === visible) listener(value as never)
    })
  addEventListener('error', event => raiseAppError(event.error ?? event.message))

  return {
    launchOptions: () => started,
    enterOptions: () => started,
    onShow(listener) {
      queueMicrotask(() => listener(started))
      whenVisible(true, listener, started)
    },
    onHide: listener => whenVisible(false, listener),
    onError: listener => void errorListeners.push(listener),
    onUnhandledRejection: listener => addEventListener('unhandledrejection', event => listener({ reason: event.reason })),
  }
}
