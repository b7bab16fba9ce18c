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
