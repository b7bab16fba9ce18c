import { expect, it } from 'vitest'
import { defineComponent, h, withDirectives } from 'vue'

import { showPage } from '../../test/show-page'
import { vLongPress } from './long-press'

it('tells a long press from a tap and from a drag', async () => {
  const heard: string[] = []
  const { find, wait } = await showPage(
    defineComponent(
      () => () => withDirectives(h('button', { onClick: () => heard.push('tap') }), [[vLongPress, () => heard.push('press')]]),
    ),
  )
  const button = find('button')!
  const touch = (type: string, ...touches: { clientX: number; clientY: number }[]) =>
    button.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { touches }))

  async function hold(ms: number, slip = 0, click = true) {
    heard.length = 0
    touch('touchstart', { clientX: 50, clientY: 50 })
    touch('touchmove', { clientX: 50, clientY: 50 + slip })
    await wait(ms)
    touch('touchend')
    if (click) button.click()
    return heard.join()
  }
  expect(await hold(600)).toBe('press')
  expect(await hold(100)).toBe('tap')
  expect(await hold(600, 30)).toBe('tap')

  // Some browsers send no click after a long press: then the next tap counts.
  expect(await hold(600, 0, false)).toBe('press')
  expect(await hold(100)).toBe('tap')
})
