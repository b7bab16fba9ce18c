import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('takes a city without districts as its own', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/address/edit' })
  await app.tap('选择位置')
  for (const name of ['广东省', '东莞市', '东莞市', '梧桐苑']) await app.tap(name, '.region, .place')
  await app.wait(400)
  await app.type('请输入收件人姓名', '小满')
  await app.type('请输入11位手机号', '13800000003')
  await app.type('详细地址', '1单元')
  await app.tap('保存')
  await app.wait(1300)
  expect([app.route(), app.sees('东莞市 梧桐苑')]).toEqual(['pages/address/index', true])
})
