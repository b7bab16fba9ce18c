import { expect, it } from 'vitest'

import type { PetProfile } from '@/utils/pet/profile'

import { startApp } from '../../../test/start-app'

/** A form of 艾米's for another pet than her first one. */
async function openFor(form: string) {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/index' })
  const { apiClient } = await import('@/utils/api/client')
  const { pets } = await apiClient.get<{ pets: PetProfile[] }>('/pets')
  const [first, , cared] = pets
  const { useAuthStore } = await import('@/stores/auth')
  useAuthStore().setSelectedPet(cared!)
  await app.go(`/pages/weight/${form}`)
  return { app, pets, first: first!, cared: cared! }
}

const forms = [
  ['record', '保存记录'],
  ['diet', '保存饮食记录'],
  ['meal-plan/create', '保存餐谱'],
] as const

it.each(forms)('asks in %s for a pet when its own is gone, and books nothing on another one', async (form, button) => {
  const { app, pets, first, cared } = await openFor(form)
  expect(app.seen(cared.name, first.name)).toEqual({ [cared.name]: true, [first.name]: false })

  app.answer('GET /pets', () => ({ pets: pets.filter(pet => pet !== cared) }))
  app.modules.phone.bus.emit('petUpdated')
  await app.settle()
  for (const _ of ['shown again', 'and once more']) {
    await app.go('/pages/setting/index')
    await app.back()
  }
  await app.tap(button)
  expect(app.seen('请选择宠物', first.name)).toEqual({ 请选择宠物: true, [first.name]: false })
})

it.each(forms)('asks in %s for a pet that came only with the tap that saves', async (form, button) => {
  const answers = { 'GET /pets': () => new Error('offline') }
  const app = await startApp({ signedIn: '艾米', open: `/pages/weight/${form}`, answers })
  app.answer('GET /pets', (_, own) => own())
  await app.tap(button)
  expect(app.seen('请选择宠物', '奶茶')).toEqual({ 请选择宠物: true, 奶茶: true })
})

it('asks also after a new sign-in, and when another pet has come for the only one', async () => {
  const { app, first, cared } = await openFor('record')
  await app.signInAnew('13800000001')
  expect([app.route(), app.sees(cared.name)]).toEqual(['pages/weight/record', true])

  const comeBackTo = async (left: PetProfile[]) => {
    app.answer('GET /pets', () => ({ pets: left }))
    await app.go('/pages/setting/index')
    app.modules.phone.bus.emit('petUpdated')
    await app.back()
    return app.sees('请选择宠物')
  }
  app.answer('GET /pets', () => ({ pets: [first] }))
  await app.signInAnew('13800000001')
  expect(app.seen('请选择宠物', first.name)).toEqual({ 请选择宠物: true, [first.name]: false })
  await app.tap('宠物：请选择宠物')
  await app.tap(first.name, '[role="dialog"] button')
  await app.wait(400)
  expect(await comeBackTo([first])).toBe(false)
  await comeBackTo([])
  expect(await comeBackTo([cared])).toBe(true)
})

it('weighs the pet whose history is shown, when the app had chosen another one', async () => {
  const { app, cared } = await openFor('history?petId=1006')
  await app.tap('记录体重')
  expect(app.seen('小灰', cared.name)).toEqual({ 小灰: true, [cared.name]: false })
})

it.each([
  ['history', '列表', '删除'],
  ['diet-history', '删除'],
  ['meal-plan/index', '删除'],
])('shows in %s nothing more of a pet that its owner has taken back', async (list, ...taps) => {
  const app = await startApp({ signedIn: '老陈', open: '/pages/pet/index' })
  const { useAuthStore } = await import('@/stores/auth')
  const auth = useAuthStore()
  auth.setSelectedPet(auth.petList.find(({ name }) => name === '奶茶')!)
  await app.go(`/pages/weight/${list}`)
  expect(app.sees('奶茶')).toBe(true)
  const { call } = await import('../../../test/backend')
  await call('艾米', 'DELETE', '/pets/1005/collaborators/2')
  for (const text of taps) await app.tap(text)
  await app.wait(400)
  await app.tap('删除', '[role="dialog"] button')
  await app.wait(400)
  expect(app.seen('奶茶', '面包')).toEqual({ 奶茶: false, 面包: true })
})
