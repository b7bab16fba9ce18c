/** The way of a page onto the screen: it is set up, enters the stack and is drawn, or fails before that. */
export interface Opening {
  /** Resolves once the page has drawn itself. */
  drawn: Promise<void>
  /** The page is set up; its first render follows. */
  enter(): void
  /** False for a page that has failed meanwhile. */
  succeed(): boolean
  /** An error before the page is drawn keeps it from opening; a later one doesn't. */
  fail(error: unknown): void
}

export function opening(enter: () => void): Opening {
  let state: 'drawing' | 'drawn' | 'failed' = 'drawing'
  let resolve = () => {}
  let reject: (error: unknown) => void = () => {}
  const drawn = new Promise<void>((...settle) => ([resolve, reject] = settle))

  return {
    drawn,
    enter() {
      if (state === 'drawing') enter()
    },
    succeed() {
      if (state !== 'drawing') return false
      state = 'drawn'
      resolve()
      return true
    },
    fail(error) {
      if (state !== 'drawing') return
      state = 'failed'
      reject(error)
    },
  }
}
