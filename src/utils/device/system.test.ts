import { expect, it, vi } from 'vitest'

import { usePhone, type DeviceFacts } from '@/phone'
import { browserPhone } from '@/phone/browser'

import { getDeviceProfile, getSafeAreaBottom, getStatusBarHeight, getWindowMetrics } from './system'

function on(device: DeviceFacts) {
  const phone = browserPhone()
  usePhone(phone)
  phone.device = device
}
const safeArea = (bottom: number) => ({ top: 0, left: 0, right: 375, width: 375, height: bottom, bottom })

it('lets a page lay itself out on any phone', () => {
  const cases: [DeviceFacts, number, number][] = [
    [{ system: () => ({ statusBarHeight: 44, screenHeight: 812, safeArea: safeArea(778) }) }, 44, 34],
    [{ system: () => ({ statusBarHeight: 0, screenHeight: 667, safeArea: safeArea(667) }) }, 20, 0],
    [{ system: () => ({ model: 'Apple iPhone 13 Pro' }) }, 20, 34],
    [{ system: () => ({ model: 'iPhone 8' }) }, 20, 0],
  ]
  for (const [device, top, bottom] of cases) {
    on(device)
    expect([getStatusBarHeight(), getSafeAreaBottom()]).toEqual([top, bottom])
  }

  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {})
  on({
    system: () => {
      throw new Error('not allowed')
    },
  })
  expect([getStatusBarHeight(), getSafeAreaBottom(), getWindowMetrics().windowHeight]).toEqual([20, 0, 647])
  expect(getDeviceProfile()).toMatchObject({ model: 'unknown', deviceOrientation: 'portrait' })
  expect(warned).toHaveBeenCalledWith('获取窗口信息失败:', expect.any(Error))
})
