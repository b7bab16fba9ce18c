/** The only place that reads the time, so that a test can set it. */
export const now = () => Date.now()

/** Once the phone draws anew: for what this frame has no time left for. */
export const nextFrame = () => new Promise(requestAnimationFrame)
