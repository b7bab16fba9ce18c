import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it.each([
  ['/pages/im/chat?user_id=2', '更多', '图片'],
  ['/pages/verification/index', '身份证正面'],
  ['/pages/user/profile-edit', '更换头像', '选择照片'],
  ['/pages/user/profile-info', '点击更换头像', '选择照片'],
  ['/pages/user/profile-info', '背景图', '选择照片'],
  ['/pages/pet/add', '添加照片'],
])('shows in %s that the phone still makes a photo smaller', async (open, ...taps) => {
  const app = await startApp({ phone: 'harmony', signedIn: '老陈', open })
  let arrive = () => {}
  app.phone.images.choose = ({ onChosen }) => {
    onChosen?.()
    return new Promise(resolve => (arrive = () => resolve({ tempFilePaths: [], unreadable: 1 })))
  }
  const isAtWork = () => document.querySelector('.page:not([inert]) :is(.spinner, .loading)') !== null
  for (const text of [...taps, '从相册选择']) {
    expect(isAtWork()).toBe(false)
    await app.tap(text)
    await app.wait(400)
  }
  expect(isAtWork()).toBe(true)
  arrive()
  await app.wait(400)
  expect([isAtWork(), app.sees('1 张照片无法读取')]).toEqual([false, true])
})
