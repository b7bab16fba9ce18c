import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { showPage } from '../../../test/show-page'

it('keeps the second tap of a double tap from what has just appeared under it', async () => {
  const taps: string[] = []
  const step = ref(1)
  const { find, wait } = await showPage(
    defineComponent(() => () => [
      h('button', { class: 'again', onClick: () => taps.push('again') }, '再来'),
      h('button', { class: 'next', key: step.value, onClick: () => (taps.push(`step ${step.value}`), (step.value += 1)) }, '下一步'),
    ]),
  )
  const click = async (selector: string, detail: number) => {
    find(selector)!.dispatchEvent(new MouseEvent('click', { detail, bubbles: true, cancelable: true }))
    await wait()
  }
  await click('.next', 1)
  await click('.next', 2)
  expect(taps).toEqual(['step 1'])

  await click('.again', 1)
  await click('.again', 2)
  expect(taps).toEqual(['step 1', 'again', 'again'])
})
