import { getCurrentInstance, onScopeDispose } from 'vue'

import { onUnload } from '@/phone'

/** Runs when the page closes, which is before it has left the screen, or when the component does. */
export function onGone(run: () => void) {
  if (!getCurrentInstance()) return
  onUnload(run)
  onScopeDispose(run)
}
