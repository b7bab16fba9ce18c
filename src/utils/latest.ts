/** Of several runs only the latest counts: `const isLatest = runs.begin()`, and after each wait `if (!isLatest()) return`. */
export function latestRun() {
  let latest = 0
  return {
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
}
