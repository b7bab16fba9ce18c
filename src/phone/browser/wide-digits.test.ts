import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

it('takes digits at full width for plain ones where a number is typed, and nowhere else', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/record' })
  await app.type('请输入当前体重', '５。８')
  await app.type('备注', '５。８')
  await app.tap('保存记录')
  expect(app.requests('POST', '/pets/*/weights')[0]?.body).toMatchObject({ weight: 5.8, note: '５。８' })
})
