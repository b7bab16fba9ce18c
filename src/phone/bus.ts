import { log } from './log'

type Listener = (payload?: unknown) => void

const listeners = new Map<string, readonly Listener[]>()

/** App-wide events. Pages below the one on top hear them too. */
export function on(name: string, listener: Listener) {
  listeners.set(name, [...(listeners.get(name) ?? []), listener])
}

export function off(name: string, listener: Listener) {
  listeners.set(name, listeners.get(name)?.filter(known => known !== listener) ?? [])
}

export function emit(name: string, payload?: unknown) {
  for (const listener of listeners.get(name) ?? []) {
    try {
      listener(payload)
    } catch (error) {
      log.error(`a listener of "${name}" failed`, error)
    }
  }
}
