import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { showPage } from '../../../test/show-page'
import SwipeRow from './SwipeRow.vue'

/** A row of 150 units, which are 75 px here. */
async function showRow() {
  const open = ref(false)
  const taps: string[] = []
  const screen = await showPage(
    defineComponent(
      () => () =>
        h(
          SwipeRow,
          { modelValue: open.value, 'onUpdate:modelValue': (value: boolean) => (open.value = value) },
          {
            default: () => h('button', { onClick: () => taps.push('row') }, '一行'),
            behind: () => h('button', { onClick: () => taps.push('delete') }, '删除'),
          },
        ),
    ),
  )
  async function pull(left: number, down = 0) {
    const touch = (type: string, part: number) => {
      const finger = { clientX: 300 - left * part, clientY: 100 + down * part }
      screen
        .find('.swipe__row')!
        .dispatchEvent(
          Object.assign(new Event(type, { bubbles: true, cancelable: true }), { touches: type === 'touchend' ? [] : [finger] }),
        )
    }
    touch('touchstart', 0)
    for (const part of [0.3, 0.6, 1]) touch('touchmove', part)
    touch('touchend', 1)
    await screen.wait()
    return open.value
  }
  return { ...screen, open, taps, pull }
}

it('opens when it is pulled half of its way, and not by a finger that scrolls', async () => {
  const { pull } = await showRow()
  expect({ short: await pull(30), down: await pull(60, 90), right: await pull(-60), far: await pull(40) }).toEqual({
    short: false,
    down: false,
    right: false,
    far: true,
  })
  expect(await pull(-50)).toBe(false)
})

it('closes with a tap, which does nothing else', async () => {
  const { pull, tap, open, taps } = await showRow()
  await pull(70)
  await tap('一行')
  expect({ open: open.value, taps }).toEqual({ open: false, taps: [] })
  await tap('一行')
  expect(taps).toEqual(['row'])
})
