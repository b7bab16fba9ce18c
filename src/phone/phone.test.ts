import { expect, it } from 'vitest'

import { startApp } from '../../test/start-app'

it('answers every HTTP status, and fails without one when nothing answers', async () => {
  const { phone, answer } = await startApp()
  expect(await phone.request({ url: '/api/nowhere' })).toMatchObject({ statusCode: 404, data: { code: 'NOT_FOUND' } })
  answer('GET /nowhere', () => new Error('offline'))
  const lost = await phone.request({ url: '/api/nowhere' }).catch((error: unknown) => error)
  expect(lost).toEqual({ errMsg: 'request:fail offline' })
})

it('keeps secrets readable only through its key store', async () => {
  const { secureStorage, storage } = (await startApp()).phone
  expect(await secureStorage!.getRefreshToken()).toBe('__ZMK_SECURE_STORAGE_MISSING__')
  await secureStorage!.setRefreshToken('top-secret')
  await secureStorage!.setItem('pet:acct:rt:1', 'other-secret')
  expect(await secureStorage!.getRefreshToken()).toBe('top-secret')
  expect(await secureStorage!.getItem('pet:acct:rt:1')).toBe('other-secret')
  storage.set('plain', { any: ['value'] })
  expect(storage.get('plain')).toEqual({ any: ['value'] })
  expect(JSON.stringify({ ...localStorage })).not.toContain('secret')
})

it('asks for a permission again until it was refused twice', async () => {
  const { phone, tap } = await startApp()
  const camera = ['android.permission.CAMERA']
  const asked = []
  for (const choice of ['不允许', '不允许']) {
    const answer = phone.permissions!.request(camera)
    await tap(choice)
    asked.push((await answer).doNotAskAgain)
  }
  expect(asked).toEqual([false, true])
  expect((await phone.permissions!.request(camera)).allGranted).toBe(false)
  phone.permissions!.openSettings(camera)
  await tap('开启')
  expect(phone.permissions!.check(camera).allGranted).toBe(true)
})

it('changes notifications alone in the settings of HarmonyOS', async () => {
  const { phone, tap } = await startApp({ phone: 'harmony' })
  const permissions = phone.permissions!
  const asked = permissions.request(['ohos.permission.CAMERA'])
  await tap('不允许')
  await asked
  permissions.openSettings()
  await tap('开启')
  expect(permissions.check(['__NOTIFICATION__', 'ohos.permission.CAMERA']).grantedList).toEqual(['__NOTIFICATION__'])
})

it('shows its own dialogs where the app has none', async () => {
  const { phone, tap, sees } = await startApp({ phone: 'web' })
  const modal = phone.dialogs.modal({ title: '离开吗', confirmText: '离开' })
  await tap('离开')
  expect(await modal).toEqual({ confirm: true, cancel: false, errMsg: 'showModal:ok' })
  const sheet = phone.dialogs.actionSheet({ itemList: ['拍照', '相册'] }).catch((error: unknown) => error)
  await tap('取消')
  expect(await sheet).toEqual({ errMsg: 'showActionSheet:fail cancel' })
  await phone.dialogs.toast({ title: '好了' })
  expect(sees('好了')).toBe(true)
})

it('shares a page of a mini-program as the page describes itself', async () => {
  const { tap, sees } = await startApp({ phone: 'miniprogram', open: '/pages/index/index' })
  await tap('转发此页')
  await tap('发送给朋友')
  expect(sees('已分享：Pawlyra·宠友动态（/pages/index/index）')).toBe(true)
})

it('keeps the file field in the page for as long as the user looks for photos', async () => {
  const { phone } = await startApp({ phone: 'web' })
  const field = () => document.querySelector('input[type="file"]')
  const choice = phone.images.choose({ count: 1, sourceType: ['album'] }).catch((error: unknown) => error)
  field()!.dispatchEvent(new Event('cancel'))
  expect([await choice, field()]).toEqual([{ errMsg: 'chooseImage:fail cancel' }, null])
})

it('lets wheels be turned for a day, a time and a choice', async () => {
  const { phone, tap, settle } = await startApp({ now: '2026-03-10T08:05:00' })
  const { pickers } = phone
  const cases: [() => Promise<unknown>, string, unknown][] = [
    [() => pickers.date(), '确定', '2026-03-10'],
    [() => pickers.date({ value: '2024-02-29' }), '确定', '2024-02-29'],
    [() => pickers.date({ value: '1931-03-08' }), '确定', '1931-03-08'],
    [() => pickers.date({ value: '2030-01-01', end: '2026-03-10' }), '确定', '2026-03-10'],
    [() => pickers.time(), '确定', '08:05'],
    [() => pickers.choice({ items: ['猫', '狗'], index: 1 }), '确定', 1],
    [() => pickers.time({ value: '23:59' }), '取消', undefined],
  ]
  for (const [pick, button, answer] of cases) {
    const picked = pick()
    await settle()
    await tap(button)
    expect(await picked).toBe(answer)
  }
})

it('stays as near to the day as the wheels allow when a month or a year is turned', async () => {
  const { phone, tap, settle } = await startApp()
  const cases: [{ value: string; start?: string; end?: string }, string, string][] = [
    [{ value: '2026-03-31' }, '04月', '2026-04-30'],
    [{ value: '2026-03-31', end: '2026-04-12' }, '04月', '2026-04-12'],
    [{ value: '2024-02-29' }, '2025年', '2025-02-28'],
    [{ value: '2025-05-31', end: '2026-03-10' }, '2026年', '2026-03-10'],
    [{ value: '2027-01-05', start: '2026-03-10' }, '2026年', '2026-03-10'],
  ]
  for (const [options, turned, answer] of cases) {
    const picked = phone.pickers.date(options)
    await settle()
    await tap(turned)
    await tap('确定')
    expect(await picked).toBe(answer)
  }
})
