/** The only place that reads the time, so that a test can set it. */
export const now = () => Date.now()
