import { onScopeDispose } from 'vue'

import { bus } from '@/phone'

/** Hears app-wide events as long as the page or component lives, also while another page lies over it. */
export function onAppEvent(names: string | readonly string[], listener: (payload?: unknown) => unknown) {
  const heard = (payload?: unknown) => void listener(payload)
  for (const name of [names].flat()) {
    bus.on(name, heard)
    onScopeDispose(() => bus.off(name, heard))
  }
}
