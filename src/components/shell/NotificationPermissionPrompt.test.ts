import { expect, it, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'

import { phone, usePhone } from '@/phone'
import { detectRuntimePlatform } from '@/utils/device/platform'

import { startApp } from '../../../test/start-app'
import { showPage } from '../../../test/show-page'
import AppFeedbackHost from './AppFeedbackHost.vue'
import NotificationPermissionPrompt from './NotificationPermissionPrompt.vue'

const KEY = 'notification_permission_prompt_at_v1'
const HOUR = 60 * 60 * 1000

it('asks for notifications once a day while they are off', async () => {
  const prompt = ref<InstanceType<typeof NotificationPermissionPrompt>>()
  const checked = vi.fn()
  const { tap, text, wait } = await showPage(
    defineComponent(() => () => [h(NotificationPermissionPrompt, { ref: prompt, onChecked: checked }), h(AppFeedbackHost)]),
  )
  const openSettings = vi.fn()
  let allowed: boolean | Error = false
  const check = (names: string[]) => {
    if (allowed instanceof Error) throw allowed
    return { allGranted: allowed, grantedList: [], deniedList: names, deniedDontAskAgainList: [], doNotAskAgain: false, states: {} }
  }
  usePhone({
    ...phone,
    device: { system: () => ({ frameworkPlatform: 'app-android', osVersion: '15' }) },
    permissions: { check, openSettings, request: async names => check(names) },
  })
  detectRuntimePlatform(true)
  /** What the check answers, and whether it asked the user. */
  async function ask(answer = '稍后') {
    const granted = prompt.value!.checkAndPrompt()
    await wait()
    const asked = text()?.includes('开启通知权限') ?? false
    if (asked) await tap(answer)
    await wait(400)
    return { granted: await granted, asked }
  }

  expect(await ask('去开启')).toEqual({ granted: false, asked: true })
  expect(openSettings).toHaveBeenCalledWith(['android.permission.POST_NOTIFICATIONS'])
  expect(checked).toHaveBeenLastCalledWith(expect.objectContaining({ granted: false }))
  expect(await ask()).toEqual({ granted: false, asked: false })
  for (const [stored, asked] of [
    [Date.now() - 23 * HOUR, false],
    [Date.now() - 25 * HOUR, true],
    [`${Date.now() - HOUR}`, false],
    [`{"timestamp":${Date.now() - HOUR}}`, false],
    ['yesterday', true],
  ] as const) {
    phone.storage.set(KEY, stored)
    expect(await ask(), String(stored)).toEqual({ granted: false, asked })
  }
  phone.storage.remove(KEY)
  for (allowed of [true, new Error('broken')]) expect(await ask()).toEqual({ granted: true, asked: false })
  expect(openSettings).toHaveBeenCalledTimes(1)
})

it.each(['android', 'ios', 'harmony'] as const)('leads to where notifications are turned on: %s', async phone => {
  const app = await startApp({ phone, signedIn: '艾米', open: '/pages/im/index' })
  await app.wait(400)
  await app.tap('去开启')
  await app.wait(400)
  expect(app.sees('发送通知')).toBe(true)
})
