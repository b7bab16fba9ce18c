import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { showPage } from '../../../test/show-page'
import BottomMultilineComposer from './BottomMultilineComposer.vue'

const LINE = 20

/** A page with a composer; the lines of its text give the field and the bar their height. */
async function showComposer(props: Record<string, unknown> = {}) {
  const text = ref('')
  const heights: unknown[] = []
  const sent: unknown[] = []
  const screen = await showPage(
    defineComponent(
      () => () =>
        h(BottomMultilineComposer, {
          modelValue: text.value,
          'onUpdate:modelValue': (value: string) => (text.value = value),
          onHeightChange: (size: unknown) => heights.push(size),
          onSend: (event: unknown) => sent.push(event),
          ...props,
        }),
    ),
  )
  const field = screen.find('textarea') as HTMLTextAreaElement
  Object.defineProperty(field, 'scrollHeight', { get: () => field.value.split('\n').length * LINE })
  const bar = screen.find('.composer')!
  bar.getBoundingClientRect = vi.fn(() => new DOMRect(0, 0, 375, 22 + Number.parseFloat(field.style.height)))
  const type = async (value: string) => {
    field.value = value
    field.dispatchEvent(new Event('input'))
    await screen.wait()
  }
  return { ...screen, field, bar, heights, sent, type }
}

it('grows with its text, then scrolls, and shrinks when it is emptied', async () => {
  const { type, wait, heights, bar } = await showComposer()
  for (const lines of [1, 3, 7]) await type(Array(lines).fill('喵').join('\n'))
  await wait(30)
  expect([heights, vi.mocked(bar.getBoundingClientRect).mock.calls.length]).toEqual([
    [{ outerHeight: 140, textareaHeight: 118, overflow: true }],
    1,
  ])
  await type('')
  await wait(30)
  await type('喵')
  await wait(30)
  expect(heights.slice(1)).toEqual([{ outerHeight: 44, textareaHeight: 22, overflow: false }])
})

it.each([
  [true, 1],
  [false, 0],
])('sends with the confirm key only when that is wanted: %s', async (enterSend, times) => {
  const { field, press, sent } = await showComposer({ enterSend, focus: true })
  expect(document.activeElement).toBe(field)
  await press('Enter')
  expect(sent).toHaveLength(times)
})
