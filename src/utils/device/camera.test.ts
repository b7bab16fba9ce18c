import { expect, it, vi } from 'vitest'

import { startApp } from '../../../test/start-app'

type Model = NonNullable<NonNullable<Parameters<typeof startApp>[0]>['phone']>

async function openOn(model: Model) {
  const app = await startApp({ phone: model, answers: { 'GET /app/loading': () => new Promise(() => {}) } })
  const { chooseImageWithPermission } = await import('./camera')
  const request = app.phone.permissions && vi.spyOn(app.phone.permissions, 'request')
  const choose = vi.spyOn(app.phone.images, 'choose')

  return {
    ...app,
    choose,
    /** The permissions that the system was asked for. */
    asked: () => request?.mock.calls.flat(2) ?? [],
    /** Picks with these taps, one dialog after the other. */
    async pick(...taps: string[]) {
      const picked = chooseImageWithPermission({ count: 2, sizeType: ['compressed'], sourceType: ['album'] })
      for (const text of taps) {
        await app.settle()
        await app.tap(text)
        await app.wait(300)
      }
      return picked
    },
  }
}

const ALBUM = ['照片 2', '照片 1', '完成']
const CAMERA = ['照片 1', '完成']

it('asks for what each system wants before it opens the album or the camera', async () => {
  const cases: [Model, string[], string[]][] = [
    ['android', ['从相册选择', '继续', '允许', ...ALBUM], ['android.permission.READ_MEDIA_IMAGES']],
    ['android', ['拍照', '继续', '允许', ...CAMERA], ['android.permission.CAMERA']],
    ['app', ['从相册选择', '允许', ...ALBUM], ['android.permission.READ_EXTERNAL_STORAGE']],
    ['ios', ['从相册选择', '允许', ...ALBUM], ['photo']],
    ['ios', ['拍照', '允许', ...CAMERA], ['camera']],
    ['harmony', ['从相册选择', ...ALBUM], []],
    ['harmony', ['拍照', '允许', ...CAMERA], ['ohos.permission.CAMERA']],
    ['miniprogram', ['拍照', ...CAMERA], []],
  ]
  for (const [model, taps, permissions] of cases) {
    const { pick, asked, choose } = await openOn(model)
    const source = taps[0] === '拍照' ? 'camera' : 'album'
    expect((await pick(...taps))?.tempFilePaths, `${model} ${source}`).toHaveLength(source === 'camera' ? 1 : 2)
    expect(asked()).toEqual(permissions)
    expect(choose).toHaveBeenCalledWith({ count: 2, sizeType: ['compressed'], sourceType: [source] })
  }
})

it('answers nothing when the user steps back, at any step', async () => {
  const { pick, asked, sees, wait } = await openOn('android')
  expect(await pick('取消')).toBeNull()
  expect(await pick('从相册选择', '取消')).toBeNull()
  expect(asked()).toEqual([])
  expect(await pick('从相册选择', '继续', '允许', '取消')).toBeNull()
  await wait(300)
  expect(sees('权限受限')).toBe(false)
})

it('leads to the settings after a refusal, and picks once the permission is given there', async () => {
  const { pick, tap } = await openOn('ios')
  expect(await pick('拍照', '不允许', '去设置')).toBeNull()
  await tap('开启')
  expect((await pick('拍照', ...CAMERA))?.tempFilePaths).toHaveLength(1)
})

it('tells on Android when the phone itself misses the permission', async () => {
  const { pick, choose, sees } = await openOn('android')
  choose.mockRejectedValueOnce({ errMsg: 'chooseImage:fail No Permission' })
  expect(await pick('从相册选择', '继续', '允许', '取消')).toBeNull()
  choose.mockRejectedValueOnce({ errMsg: 'chooseImage:fail permission dialog cancelled' })
  expect(await pick('从相册选择')).toBeNull()
  expect(sees('权限受限')).toBe(false)
})
