import { computed, ref, shallowRef } from 'vue'

import { log } from '@/phone'
import { latestRun } from '@/utils/latest'

import { onGone } from './gone'

/**
 * What a page shows after one request. Only the latest answer counts, and what was loaded stays on the screen when
 * a later load fails. What the page itself sets, as after a write, outlives every load that began before. A page with its own `onFailure` logs the failure itself.
 */
export function useLoaded<Value extends {}>(
  load: (quiet: boolean) => Promise<Value | null | undefined>,
  onFailure = (error: unknown): unknown => log.error('a page could not load its data', error),
) {
  const held = shallowRef<Value>()
  const failed = ref(false)
  const runs = latestRun()
  onGone(runs.cancel)
  /** How often the page has changed what it shows, after a write. */
  let changes = 0

  /**
   * With `clear` for another pet, month or filter: what was shown before doesn't belong to it. `quiet` is a load that nobody
   * waits for: its failure is no news. True when this load brought what the page now shows.
   */
  async function reload({ clear = false, quiet = false } = {}): Promise<boolean> {
    const isLatest = runs.begin()
    failed.value = false
    if (clear) held.value = undefined
    try {
      const loaded = await loadUnchanged(isLatest, quiet)
      if (!isLatest()) return false
      if (loaded === undefined || loaded === null) throw new Error('the answer holds nothing to show')
      held.value = loaded
      return true
    } catch (error) {
      if (!isLatest()) return false
      failed.value = true
      if (quiet) log.warn('a quiet reload failed', error)
      else onFailure(error)
      return false
    }
  }

  /** An answer from before a change doesn't know of it, and is asked for once more. */
  async function loadUnchanged(isLatest: () => boolean, quiet: boolean) {
    for (;;) {
      const before = changes
      const loaded = await load(quiet)
      if (before === changes || !isLatest()) return loaded
    }
  }

  const value = computed({
    get: () => held.value,
    set(changed) {
      changes += 1
      held.value = changed
    },
  })
  const state = computed((): 'ready' | 'failed' | 'loading' => {
    if (held.value !== undefined) return 'ready'
    return failed.value ? 'failed' : 'loading'
  })
  return { value, state, reload }
}
