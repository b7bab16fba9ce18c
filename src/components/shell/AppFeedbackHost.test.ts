import { expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'

import { navigateBack, navigateTo, onLoad, topPage } from '@/phone'
import {
  forceHideLoadingForPage,
  hideAppLoading,
  showAppActionSheet,
  showAppLoading,
  showAppModal,
  showAppToast,
} from '@/utils/device/feedback'

import { showPage } from '../../../test/show-page'
import AppFeedbackHost from './AppFeedbackHost.vue'

const page = (load: () => void = () => {}, withHost = true) =>
  defineComponent(() => {
    onLoad(load)
    return () => (withHost ? h(AppFeedbackHost) : h('p', 'bare'))
  })

const CONFIRMED = { confirm: true, cancel: false, errMsg: 'showModal:ok' }
const CANCELLED = { confirm: false, cancel: true, errMsg: 'showModal:ok' }
const NOTHING_CHOSEN = { errMsg: 'showActionSheet:fail cancel' }

/** What a dialog was answered, once it was. */
function watch(dialog: Promise<unknown>) {
  const answers: unknown[] = []
  const add = (answer: unknown) => void answers.push(answer)
  dialog.then(add, add)
  return answers
}

it('shows dialogs one after the other, and answers each once', async () => {
  const { tap, text, wait, press } = await showPage(page())
  const [first, second] = [watch(showAppModal('第一个')), watch(showAppModal({ title: '第二个' }))]
  await wait()
  await tap('确定')
  await tap('确定')
  await wait(299)
  expect([first, text()]).toEqual([[], expect.not.stringContaining('第二个')])
  await wait(1)
  expect(first).toEqual([CONFIRMED])
  expect(text()).toContain('第二个')
  await press('Escape')
  await wait(300)
  expect([first, second]).toEqual([[CONFIRMED], [CANCELLED]])
})

it('keeps a dangerous dialog when the tap misses it, but not when the user goes back', async () => {
  const { tap, find, wait, press } = await showPage(page())
  const answers = watch(showAppModal({ title: '这张照片', confirmText: '删除' }))
  await wait()
  find('.scrim')?.click()
  await wait(300)
  expect(answers).toEqual([])
  await tap('取消')
  await wait(300)
  expect(answers).toEqual([CANCELLED])

  const told = watch(showAppModal({ title: '删除失败', showCancel: false }))
  await wait()
  await press('Escape')
  await wait(300)
  expect(told).toEqual([CANCELLED])
})

it('keeps a question that has one way on alone, wherever its user taps or turns', async () => {
  const { tap, find, wait, press } = await showPage(page())
  const answers = watch(showAppModal({ title: '发现新版本', showCancel: false, dismissable: false }))
  await wait()
  find('.scrim')?.click()
  await press('Escape')
  await wait(300)
  expect(answers).toEqual([])
  await tap('确定')
  await wait(300)
  expect(answers).toEqual([CONFIRMED])
})

it('asks for a text until it is a good one', async () => {
  const { find, wait, press, text } = await showPage(page())
  const answers = watch(showAppModal({ title: '名字', editable: true, required: true, hint: '会显示在相册里' }))
  await wait()
  expect(text()).toContain('会显示在相册里')
  await press('Enter')
  expect(text()).toContain('内容不能为空')
  const field = find('input') as HTMLInputElement
  expect(document.activeElement).toBe(field)
  field.value = '奶茶'
  field.dispatchEvent(new Event('input'))
  await wait()
  await press('Enter')
  await wait(300)
  expect(answers).toEqual([{ ...CONFIRMED, content: '奶茶' }])
})

it('answers the choice of an action sheet, and marks what is dangerous', async () => {
  const { tap, find, wait } = await showPage(page())
  const options = { itemList: ['拍照', '删除照片', '转让'], itemColor: 'blue', dangerIndexes: ['2'] }
  const chosen = watch(showAppActionSheet(options))
  await wait()
  const looks = [...find('[role="dialog"]')!.querySelectorAll<HTMLElement>('.choices__item')].map(item => [
    item.style.color,
    item.className.includes('danger'),
  ])
  expect(looks).toEqual([['blue', false], ['', true], ['', true]]) // prettier-ignore
  await tap('拍照')
  await wait(300)
  const dismissed = watch(showAppActionSheet(options))
  await wait()
  find('.scrim')?.click()
  await wait(300)
  expect([chosen, dismissed]).toEqual([[{ tapIndex: 0, errMsg: 'showActionSheet:ok' }], [NOTHING_CHOSEN]])
})

it('answers every dialog when its page goes, and keeps a choice that was made', async () => {
  const { tap, wait } = await showPage(page())
  await navigateTo('/pages/next')
  const chosen = watch(showAppModal('选好了'))
  await wait()
  await tap('确定')
  const waiting = [watch(showAppModal('还在等')), watch(showAppActionSheet({ itemList: ['拍照'] }))]
  await navigateBack()
  await wait()
  expect([chosen, ...waiting]).toEqual([[CONFIRMED], [CANCELLED], [NOTHING_CHOSEN]])

  const next = watch(showAppModal('下一个'))
  await wait()
  await tap('确定')
  await wait(300)
  expect(next).toEqual([CONFIRMED])
})

it('draws what a page asks for while it opens on that page, not on the one below', async () => {
  const { text, wait } = await showPage(
    page(),
    page(() => void showAppToast({ title: '缺少参数', type: 'error' })),
  )
  await navigateTo('/pages/next')
  await wait()
  expect(text()).toContain('缺少参数')
})

it("falls back on the phone's own dialog where no host is", async () => {
  const { wait } = await showPage(page(), page(undefined, false))
  await navigateTo('/pages/next')
  const answers = watch(showAppModal({ title: '离开吗', confirmText: '离开' }))
  await wait(1199)
  expect(document.querySelector('.phone-dialog')).toBeNull()
  await wait(1)
  document.querySelector<HTMLElement>('.phone-dialog__button:last-child')?.click()
  await wait()
  expect(answers).toEqual([CONFIRMED])
})

it('shows a loading until it is hidden, replaced or too old', async () => {
  const { text, wait } = await showPage(page())
  const answers = [watch(showAppLoading('一闪')), watch(hideAppLoading())]
  await wait(180)
  expect([...answers, text()]).toEqual([[{ errMsg: 'showLoading:ok' }], [{ errMsg: 'hideLoading:ok' }], ''])

  void showAppLoading({ title: '上传中', timeoutMs: 1000 })
  await wait(900)
  void showAppLoading({ title: '保存中', timeoutMs: 1000 })
  await wait(900)
  expect(text()).toBe('保存中')
  await wait(280)
  expect(text()).toBe('')

  void showAppLoading('加载中')
  await wait()
  forceHideLoadingForPage(topPage()!)
  await wait(180)
  expect(text()).toBe('')
})

it('gives each toast its full time', async () => {
  const { text, wait } = await showPage(page())
  void showAppToast('第一条')
  await wait(2500)
  void showAppToast('第二条')
  await wait(2300)
  expect(text()).toContain('第二条')
  await wait(100 + 250)
  expect(text()).toBe('')
})

it('confirms although the immediate step fails', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { tap, wait } = await showPage(page())
  const onConfirmImmediate = vi.fn(() => {
    throw new Error('no luck')
  })
  const answers = watch(showAppModal({ title: '继续', onConfirmImmediate }))
  await wait()
  await tap('确定')
  expect(onConfirmImmediate).toHaveBeenCalledOnce()
  await wait(300)
  expect([answers, warn.mock.calls[0]?.[0]]).toEqual([[CONFIRMED], expect.stringContaining('immediate confirm action failed')])
})
