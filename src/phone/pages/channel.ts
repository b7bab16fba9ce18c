import { log } from '../log'
import type { PageChannel } from './types'

export type ChannelListeners = Record<string, (payload: never) => void>

/** What one end emits, the other hears. */
export function channelPair(openerListens: ChannelListeners = {}): { opener: PageChannel; opened: PageChannel } {
  const heardByOpener = new Map<string, ((payload: never) => void)[]>()
  const heardByOpened = new Map<string, ((payload: never) => void)[]>()
  for (const [event, listener] of Object.entries(openerListens)) heardByOpener.set(event, [listener])

  const end = (own: typeof heardByOpener, other: typeof heardByOpener): PageChannel => ({
    on(event, listener) {
      own.set(event, [...(own.get(event) ?? []), listener])
    },
    emit(event, payload) {
      for (const listener of other.get(event) ?? []) {
        try {
          listener(payload as never)
        } catch (error) {
          log.error(`a listener of the page channel's "${event}" failed`, error)
        }
      }
    },
  })
  return { opener: end(heardByOpener, heardByOpened), opened: end(heardByOpened, heardByOpener) }
}
