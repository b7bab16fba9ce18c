import { ref } from 'vue'

import { now, onUnload } from '@/phone'

/** Whole seconds until something is allowed again. They follow the clock, also while the phone has stopped the page's timers. */
export function useCountdown() {
  const secondsLeft = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined

  function stop() {
    clearInterval(timer)
    secondsLeft.value = 0
  }

  function start(seconds: number) {
    stop()
    const end = now() + seconds * 1000
    secondsLeft.value = seconds
    timer = setInterval(() => {
      secondsLeft.value = Math.max(0, Math.ceil((end - now()) / 1000))
      if (!secondsLeft.value) stop()
    }, 1000)
  }

  onUnload(stop)
  return { secondsLeft, start, stop }
}
