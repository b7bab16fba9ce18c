import { expect, it, vi } from 'vitest'

import { startApp } from '../../../test/start-app'

it.each(['android', 'miniprogram'] as const)('copies the address where no mail can be written: %s', async model => {
  const app = await startApp({ phone: model, open: '/pages/account/blocked' })
  const write = vi.fn(async () => {})
  app.phone.clipboard = { write }
  if (app.phone.runtime) app.phone.runtime.openUrl = async () => Promise.reject(new Error('no mail app'))
  await app.tap('发送邮件', 'button')
  expect({ calls: write.mock.calls, '邮箱已复制，请前往邮件客户端发送': app.sees('邮箱已复制，请前往邮件客户端发送') }).toEqual({
    calls: [['support@pawlyra.example']],
    '邮箱已复制，请前往邮件客户端发送': true,
  })
})
