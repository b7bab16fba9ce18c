import { onScopeDispose } from 'vue'

import { bus, phone } from '@/phone'

/** Hears app-wide events as long as the page or component lives, also while another page lies over it. */
export function onAppEvent(names: string | readonly string[], listener: (payload?: unknown) => unknown) {
  const heard = (payload?: unknown) => void listener(payload)
  for (const name of [names].flat()) {
    bus.on(name, heard)
    onScopeDispose(() => bus.off(name, heard))
  }
}

/** The connection is back: what failed, or whose answer was lost, can be asked for again. */
export function onBackOnline(run: () => unknown) {
  onScopeDispose(phone.network.onChange(type => type !== 'none' && void run()))
}
