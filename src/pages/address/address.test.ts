import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../test/start-app'

const lost = () => refusal(500, 'INTERNAL_ERROR', '稍后再来')

it('finds the place of a new address, also after a request of the picker failed', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/address/index' })
  expect(app.sees('还没有地址')).toBe(true)
  await app.tap('+ 新增地址')
  await app.tap('保存')
  expect(app.sees('请输入收件人姓名')).toBe(true)
  await app.type('请输入收件人姓名', ' 小满 ')
  await app.type('请输入11位手机号', ' 138 0000 0003 99')
  await app.type('详细地址', '1单元')

  await app.tap('选择位置')
  await app.wait(50)
  app.answer('GET /address/regions/districts', lost)
  await app.tap('四川省')
  await app.tap('成都市')
  expect(app.sees('区县数据加载失败，请稍后再试')).toBe(true)
  await app.tap('知道了')
  await app.wait(400)
  await app.tap('省份四川省')
  expect(app.sees('安徽省')).toBe(true)
  app.answer('GET /address/regions/cities', lost)
  await app.tap('安徽省')
  await app.tap('知道了')
  await app.wait(400)
  // The city of the province before is no choice any more.
  await app.tap('城市请选择')
  expect(app.seen('城市数据加载失败，请稍后再试', '成都市')).toEqual({ '城市数据加载失败，请稍后再试': true, 成都市: false })
  await app.tap('省份安徽省')
  app.answer('GET /address/regions/districts', (_, own) => own())
  await app.tap('四川省')
  await app.tap('成都市')
  await app.tap('锦江区')
  const [place] = (await app.find('路', '.place').textContent!.trim().split(/\s+/)) as [string]
  await app.tap(place)
  await app.wait(400)
  await app.tap('保存')
  const [sent] = app.requests('POST', '/address/add')
  expect(sent!.body).toMatchObject({ name: '小满', phone: '13800000003', address_detail: '1单元', is_default: 0 })
  await app.wait(1300)
  expect(app.seen('默认地址', '锦江区', '138 0000 0003')).toEqual({ 默认地址: true, 锦江区: true, '138 0000 0003': true })
})

it('saves nothing over an address that could not be loaded', async () => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/address/edit?id=4', answers: { 'GET /address/4': lost } })
  await app.tap('知道了')
  await app.wait(400)
  expect(app.seen('重新加载', '保存')).toEqual({ 重新加载: true, 保存: false })
  app.answer('GET /address/4', (_, own) => own())
  await app.tap('重新加载')
  expect(app.seen('保存')).toEqual({ 保存: true })
})

it('changes the address that was opened, also after a new sign-in, and deletes the one that was tapped', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/address/index' })
  await app.go('/pages/address/edit?id=2')
  await app.tap('选择位置')
  await app.type('搜索区内地点（默认：小区）', '小区')
  await app.wait(400)
  // One that the second page brings.
  const { districts, placesIn } = await import('../../../backend/mall/regions')
  const { name: poi_name, longitude, latitude } = placesIn(districts.find(({ name }) => name === '静安区')!)[30]!
  await app.tap('加载更多')
  await app.tap(poi_name, '.place')
  await app.wait(400)
  await app.signInAnew('13800000001')
  await app.tap('保存')
  expect(app.requests('PUT', '/address/2').map(({ body }) => body)).toEqual([
    {
      name: '艾米（公司前台代收）',
      phone: '13800000001',
      longitude,
      latitude,
      poi_name,
      address_detail: '18楼',
      is_default: 1,
    },
  ])
  await app.wait(1300)

  await app.tap('编辑')
  expect((app.find('请输入收件人姓名', 'input') as HTMLInputElement).value).toBe('老陈')
  await app.back()
  await app.tap('删除')
  await app.tap('确定')
  await app.wait(400)
  const { call } = await import('../../../test/backend')
  const { data } = await call<{ addresses: { id: number }[] }>('艾米', 'GET', '/address/list')
  expect(data.addresses.map(({ id }) => id)).toEqual([1, 2])
})
