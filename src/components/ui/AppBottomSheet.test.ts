import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { navigateTo } from '@/phone'

import { showPage } from '../../../test/show-page'
import AppBottomSheet from './AppBottomSheet.vue'
import SimplePopup from './SimplePopup.vue'

/** A page with a sheet that is open from the start and writes down what it says. */
async function showSheet(
  props: Record<string, unknown> = {},
  Sheet: typeof AppBottomSheet | typeof SimplePopup = AppBottomSheet,
  { mayClose = true } = {},
) {
  const open = ref(true)
  const heard: unknown[] = []
  const listeners = Object.fromEntries(
    ['open', 'request-close', 'update:modelValue', 'close', 'primary', 'after-leave'].map(name => [
      `on${name[0]!.toUpperCase()}${name.slice(1)}`,
      (event?: unknown) => {
        heard.push(event === undefined ? name : [name, event])
        if (name === 'update:modelValue' && mayClose) open.value = event as boolean
      },
    ]),
  )
  const screen = await showPage(
    defineComponent(
      () => () => h(Sheet as typeof AppBottomSheet, { modelValue: open.value, ...props, ...listeners }, () => h('p', '内容')),
    ),
    () => h('p', '下一页'),
  )
  const touch = (type: string, clientY: number) => {
    const event = Object.assign(new Event(type, { cancelable: true }), {
      touches: type === 'touchend' ? [] : [{ clientY }],
      changedTouches: [{ clientY }],
    })
    screen.find('.sheet__handle')?.dispatchEvent(event)
  }
  return { ...screen, open, heard, touch }
}

const closing = (reason: string) => [
  ['request-close', { reason }],
  ['update:modelValue', false],
  ['close', { reason }],
]

it('tells that it closes before it slides away, and once it is gone', async () => {
  const { heard, find, wait, text } = await showSheet()
  find('.scrim')?.click()
  await wait(349)
  expect([heard, text()]).toEqual([['open', ...closing('overlay')], expect.stringContaining('内容')])
  await wait(1)
  expect([heard.at(-1), text()]).toEqual(['after-leave', ''])
})

it('stays when it is wanted again while it slides away', async () => {
  const { heard, open, wait, text } = await showSheet()
  open.value = false
  await wait(200)
  open.value = true
  await wait(1000)
  expect([heard, text()]).toEqual([['open'], expect.stringContaining('内容')])
})

it('stays as long as its host wants it', async () => {
  const { find, wait, text } = await showSheet({}, AppBottomSheet, { mayClose: false })
  find('.scrim')?.click()
  await wait(1000)
  expect([find('.sheet--open') !== null, text()]).toEqual([true, expect.stringContaining('内容')])
})

it('follows the finger down, and closes when it was pulled far enough', async () => {
  const { heard, touch, find, wait } = await showSheet()
  const pull = (to: number) => {
    touch('touchstart', 100)
    touch('touchmove', to)
    const place = find('.sheet')?.style.transform
    touch('touchend', to)
    return place
  }
  expect([pull(60), pull(210), heard]).toEqual(['translateY(0px)', 'translateY(110px)', ['open']])
  expect(find('.sheet')?.style.transform).toBe('')
  pull(211)
  pull(500)
  await wait(350)
  expect(heard).toEqual(['open', ...closing('drag'), 'after-leave'])
})

it.each([
  [{}, closing('overlay')],
  [{ maskClosable: false }, closing('close-button')],
  [{ maskClosable: false, showClose: false }, []],
])('closes with the back key as far as %j lets it', async (props, expected) => {
  const { heard, press } = await showSheet(props)
  await press('Escape')
  expect(heard.slice(1)).toEqual(expected)
})

it('leaves the back key to the page above when it opens late', async () => {
  const { heard, open, press, wait } = await showSheet()
  open.value = false
  await wait(400)
  await navigateTo('/pages/next')
  open.value = true
  await wait()
  await press('Escape')
  expect([open.value, heard.at(-1)]).toEqual([true, 'open'])
})

it('hands the main button on while it is enabled, and closes when asked to', async () => {
  const texts = { primaryText: '查看结果', closeText: '完成' }
  const disabled = await showSheet({ ...texts, primaryDisabled: true, closeOnPrimary: true })
  await disabled.tap('查看结果')
  expect(disabled.heard).toEqual(['open'])
  const staying = await showSheet(texts)
  await staying.tap('查看结果')
  expect(staying.heard).toEqual(['open', 'primary'])
  await staying.tap('完成')
  expect(staying.heard.slice(2)).toEqual(closing('close-button'))
  const leaving = await showSheet({ ...texts, closeOnPrimary: true })
  await leaving.tap('查看结果')
  expect(leaving.heard).toEqual(['open', 'primary', ...closing('primary')])
})

it('calls every way of closing a simple pop-up the same', async () => {
  const { heard, find } = await showSheet({}, SimplePopup)
  find('.scrim')?.click()
  expect(heard.slice(-2)).toEqual([
    ['update:modelValue', false],
    ['close', { reason: 'sheet' }],
  ])
})
