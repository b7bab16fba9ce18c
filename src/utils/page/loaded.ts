import { computed, ref, shallowRef } from 'vue'

import { log } from '@/phone'

/**
 * What a page shows after one request. Only the latest answer counts, and what was loaded stays on the screen when
 * a later load fails. Whoever wants to tell of a failure in its own words logs it too.
 */
export function useLoaded<Value>(
  load: () => Promise<Value>,
  onFailure = (error: unknown): unknown => log.error('a page could not load its data', error),
) {
  const value = shallowRef<Value>()
  const failed = ref(false)
  let latest = 0

  async function reload() {
    const call = ++latest
    failed.value = false
    try {
      const loaded = await load()
      if (call === latest) value.value = loaded
    } catch (error) {
      if (call !== latest) return
      failed.value = true
      onFailure(error)
    }
  }

  const state = computed((): 'ready' | 'failed' | 'loading' => {
    if (value.value !== undefined) return 'ready'
    return failed.value ? 'failed' : 'loading'
  })
  return { value, state, reload }
}
