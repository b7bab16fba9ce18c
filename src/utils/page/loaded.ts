import { computed, ref, shallowRef } from 'vue'

import { log } from '@/phone'
import { latestRun } from '@/utils/latest'

/**
 * What a page shows after one request. Only the latest answer counts, and what was loaded stays on the screen when
 * a later load fails. A page with its own `onFailure` logs the failure itself.
 */
export function useLoaded<Value extends {}>(
  load: () => Promise<Value | null | undefined>,
  onFailure = (error: unknown): unknown => log.error('a page could not load its data', error),
) {
  const value = shallowRef<Value>()
  const failed = ref(false)
  const runs = latestRun()

  /**
   * With `clear` for another pet, month or filter: what was shown before doesn't belong to it. True when this load
   * brought what the page now shows.
   */
  async function reload({ clear = false } = {}): Promise<boolean> {
    const isLatest = runs.begin()
    failed.value = false
    if (clear) value.value = undefined
    try {
      const loaded = await load()
      if (!isLatest()) return false
      if (loaded === undefined || loaded === null) throw new Error('the answer holds nothing to show')
      value.value = loaded
      return true
    } catch (error) {
      if (!isLatest()) return false
      failed.value = true
      onFailure(error)
      return false
    }
  }

  const state = computed((): 'ready' | 'failed' | 'loading' => {
    if (value.value !== undefined) return 'ready'
    return failed.value ? 'failed' : 'loading'
  })
  return { value, state, reload }
}
