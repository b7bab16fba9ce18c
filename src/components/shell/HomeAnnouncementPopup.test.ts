import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { showPage } from '../../../test/show-page'
import AppFeedbackHost from './AppFeedbackHost.vue'
import HomeAnnouncementPopup from './HomeAnnouncementPopup.vue'

it('shows one announcement at a time, and says when it was read', async () => {
  const visible = ref(true)
  const announcement = ref<{ title?: string; content?: string } | null>(null)
  const shown = vi.fn()
  const popup = () =>
    h(HomeAnnouncementPopup, {
      modelValue: visible.value,
      announcement: announcement.value,
      onShown: shown,
      'onUpdate:modelValue': (open: boolean) => (visible.value = open),
    })
  const { tap, text, wait } = await showPage(defineComponent(() => () => [popup(), h(AppFeedbackHost)]))
  expect(text()).toContain('系统公告暂无公告内容我知道了')

  visible.value = false
  await wait()
  visible.value = true
  await wait()
  await tap('我知道了')
  await wait(400)
  expect({ value: visible.value, calls: shown.mock.calls, text: text() }).toEqual({ value: false, calls: [[null]], text: '' })

  announcement.value = { title: '停机维护', content: ' 周日凌晨 ' }
  visible.value = true
  await wait()
  expect(text()).toContain('停机维护周日凌晨')
  expect(shown).toHaveBeenLastCalledWith(announcement.value)
})
