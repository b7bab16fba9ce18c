import { onShow, onUnload, usePage } from '@/phone'

/**
 * Delayed steps of a page, like going back 600 ms after a save. They end with the page, and while another
 * page is on top they wait until their own shows again.
 */
export function usePageTimers() {
  const page = usePage()
  const timers = new Set<ReturnType<typeof setTimeout>>()
  let waiting: (() => void)[] = []

  onShow(() => {
    const due = waiting
    waiting = []
    for (const run of due) run()
  })
  onUnload(() => {
    for (const timer of timers) clearTimeout(timer)
    waiting = []
  })

  return {
    after(ms: number, run: () => void) {
      const timer = setTimeout(() => {
        timers.delete(timer)
        if (page.shown) run()
        else waiting.push(run)
      }, ms)
      timers.add(timer)
    },
  }
}
