import { afterEach, vi } from 'vitest'

import { closeApp } from './start-app'

afterEach(async () => {
  await closeApp()
  vi.useRealTimers()
})
