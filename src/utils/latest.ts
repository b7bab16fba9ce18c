import { getCurrentScope, onScopeDispose } from 'vue'

/**
 * Of several runs only the latest counts: `const isLatest = runs.begin()`, and after each wait `if (!isLatest()) return`.
 * Once the component that made them is gone, none does.
 */
export function latestRun() {
  let latest = 0
  const runs = {
    begin() {
      latest += 1
      const own = latest
      return () => own === latest
    },
    /** Whatever runs no longer counts. */
    cancel() {
      latest += 1
    },
  }
  if (getCurrentScope()) onScopeDispose(runs.cancel)
  return runs
}
