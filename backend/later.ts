/** Does something after a while, without keeping the server alive for it. */
export function later(task: () => void, delay: number) {
  const timer: { unref?(): void } | number = setTimeout(task, delay)
  if (typeof timer === 'object') timer.unref?.()
}
