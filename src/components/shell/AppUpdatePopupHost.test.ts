import { expect, it, vi } from 'vitest'
import { defineComponent, h } from 'vue'

import { redirectTo } from '@/phone'
import { getActiveUpdatePopup, hasUpdatePopupHost, type UpdatePromptRequest } from '@/utils/app-update/popup'

import { showPage } from '../../../test/show-page'
import AppFeedbackHost from './AppFeedbackHost.vue'
import AppUpdatePopupHost from './AppUpdatePopupHost.vue'

const request = (title: string): UpdatePromptRequest => ({
  title,
  message: '更好用了',
  releaseNotes: [],
  allowCancel: true,
  confirmText: '立即更新',
  cancelText: '稍后',
  resolve: vi.fn(),
})

it('asks one after the other, and declines what is open when its page goes', async () => {
  const page = defineComponent(() => () => [h(AppUpdatePopupHost), h(AppFeedbackHost)])
  const { tap, text, wait } = await showPage(
    page,
    defineComponent(() => () => '下一页'),
  )
  const [first, second, third] = ['第一个', '第二个', '第三个'].map(request) as [
    UpdatePromptRequest,
    UpdatePromptRequest,
    UpdatePromptRequest,
  ]
  for (const one of [first, second, third]) getActiveUpdatePopup()?.push(one)
  await wait()
  expect(text()).toContain('第一个')
  await tap('立即更新')
  await wait(300)
  expect(first.resolve).toHaveBeenCalledExactlyOnceWith(true)
  expect(text()).toBe('')
  await wait(320)
  expect(text()).toContain('第二个')

  await redirectTo('/pages/next')
  await wait(1000)
  expect(second.resolve).toHaveBeenCalledExactlyOnceWith(false)
  expect(third.resolve).toHaveBeenCalledExactlyOnceWith(false)
  expect({ hasUpdatePopupHost: hasUpdatePopupHost(), text: text() }).toEqual({ hasUpdatePopupHost: false, text: '下一页' })
})
