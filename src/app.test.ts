import { expect, it, vi } from 'vitest'

import { startApp } from '../test/start-app'

const PAGE = '/pages/about/index'

it('offers to load the app anew for a page whose script is gone, and opens it once it is there again', async () => {
  let isGone = true
  vi.doMock('@/pages/about/index.vue', async original => {
    if (isGone) throw new Error('404')
    return original<object>()
  })
  const app = await startApp({ open: '/pages/login/index' })
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  for (const [answer, reloads] of [
    ['稍后', 0],
    ['重新加载', 1],
  ] as const) {
    await app.go(PAGE).catch(() => {})
    await app.tap(answer)
    await app.wait(400)
    expect([app.route(), reload.mock.calls.length]).toEqual(['pages/login/index', reloads])
  }
  expect(location.hash).toBe(`#${PAGE}`)
  isGone = false
  await app.go(PAGE)
  expect(app.route()).toBe('pages/about/index')
})
