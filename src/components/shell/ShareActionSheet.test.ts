import { expect, it } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { phone, usePhone } from '@/phone'

import { showPage } from '../../../test/show-page'
import AppFeedbackHost from './AppFeedbackHost.vue'
import ShareActionSheet from './ShareActionSheet.vue'

it('never says that something was shared when its user thought better of it', async () => {
  const { tap, text, wait } = await showPage(defineComponent(() => () => [h(ShareActionSheet, { visible: true }), h(AppFeedbackHost)]))
  usePhone({ ...phone, share: () => Promise.reject(new Error('cancelled')) })
  await tap('分享给宠友')
  await wait()
  expect([text()?.includes('分享未完成'), text()?.includes('分享成功')]).toEqual([true, false])
})

it('sends each post with its own link, however late the one before gets its', async () => {
  const visible = ref(true)
  const links: ((made: { shareLink: string }) => void)[] = []
  const prepareShare = () => new Promise<{ shareLink: string }>(resolve => links.push(resolve))
  const { tap, wait } = await showPage(defineComponent(() => () => h(ShareActionSheet, { visible: visible.value, prepareShare })))
  const shared: (string | undefined)[] = []
  usePhone({ ...phone, share: async ({ href }) => void shared.push(href) })
  for (const open of [false, true]) {
    visible.value = open
    await wait(500)
  }
  links[1]!({ shareLink: 'https://second.example' })
  await wait()
  links[0]!({ shareLink: 'https://first.example' })
  await wait()
  await tap('分享给宠友')
  expect(shared).toEqual(['https://second.example'])
})
