import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

const PLACE = { country: '', province: '浙江省', city: '杭州市', district: '西湖区', location_name: '香樟花园' }

it('leads an unverified giver to the verification, and keeps what was entered', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/adoption/publish' })
  const { keepFile } = await import('@/phone/browser/files')
  app.phone.permissions!.check = names => ({ allGranted: true, grantedList: names }) as never
  app.phone.images.choose = async () => ({ tempFilePaths: [keepFile(new File(['cat'], 'a.png'))] })
  await app.tap('点击上传照片')
  await app.tap('从相册选择')
  await app.wait(400)
  await app.tap('下一步')
  await app.type('输入宠物的名字', '团子')
  await app.tap('点击选择大致地址')
  await app.tap('香樟花园')
  await app.wait(400)
  await app.tap('更多可选信息')
  const choices = [1, 2, 0]
  Object.assign(app.phone.pickers, { choice: async () => choices.shift(), date: async () => '2025-11-02' })
  for (const row of ['宠物类型选择宠物类型', '品种选择品种', '宠物类型', '♀ 母', '出生日期', '绝育状态']) await app.tap(row)
  await app.tap('未绝育')
  await app.wait(400)
  await app.tap('下一步')
  await app.tap('接收所有用户申请')
  await app.tap('免费发布')
  expect(app.requests('POST', '/adoption/posts')[0]?.body).toEqual({
    ...PLACE,
    address_detail: '浙江省杭州市西湖区 香樟花园',
    latitude: expect.any(Number),
    longitude: expect.any(Number),
    photos: [expect.stringContaining('/uploads/')],
    pet_name: '团子',
    remark: '',
    pet_type_id: 1,
    pet_breed_id: null,
    gender: 'female',
    birth_date: '2025-11-02',
    sterilized: '0',
    require_verified_applicants: false,
  })
  await app.tap('去认证')
  await app.wait(400)
  expect(app.route()).toBe('pages/verification/index')
  app.answer('POST /adoption/posts', () => null)
  await app.back()
  await app.tap('免费发布')
  expect(app.sees('领养信息已发布！')).toBe(true)
})

it('changes nothing of a post but what was edited', async () => {
  const known = { pet_type_id: 2, pet_breed_id: 204, gender: 'male', require_verified_applicants: true, photos: ['/a.jpg', '/b.jpg'] }
  const place = { ...PLACE, address_detail: '杭州', latitude: 30.2, longitude: 120.1 }
  const post = { id: 7, pet_name: '团子', story: '乖', ...known, ...place, birth_date: '2025-11-02T00:00:00Z', sterilized: false }
  const app = await startApp({
    signedIn: '老陈',
    open: '/pages/adoption/publish?id=7',
    answers: {
      'GET /adoption/posts/*': () => ({ post }),
      'GET /pets/options': () => new Error('offline'),
      'PUT /adoption/posts/*': () => null,
    },
  })
  await app.type('输入宠物的名字', '汤圆')
  await app.tap('保存修改')
  expect(app.requests('PUT')[0]?.body).toEqual({
    ...known,
    ...place,
    pet_name: '汤圆',
    remark: '乖',
    birth_date: '2025-11-02',
    sterilized: '0',
  })
})
