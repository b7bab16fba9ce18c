const pending = new Map<string, Promise<unknown>>()

/** Work that must not run twice at once: whoever asks while it runs gets its outcome. */
export function oncePending<Result>(key: string, run: () => Promise<Result>): Promise<Result> {
  const running = pending.get(key) as Promise<Result> | undefined
  if (running) return running
  const started = run().finally(() => {
    if (pending.get(key) === started) pending.delete(key)
  })
  pending.set(key, started)
  return started
}

/** Waits until the work under this key, if any runs, has ended in one way or another. */
export const pendingDone = async (key: string) => void (await pending.get(key)?.catch(() => {}))

/** The next call starts anew, although the work still runs. */
export const forgetPending = (key: string) => void pending.delete(key)
