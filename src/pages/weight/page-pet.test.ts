import { expect, it } from 'vitest'

import type { PetProfile } from '@/utils/pet/profile'

import { startApp } from '../../../test/start-app'

const forms = [
  ['record', '保存记录'],
  ['diet', '保存饮食记录'],
  ['meal-plan/create', '保存餐谱'],
] as const

it.each(forms)('asks in %s for a pet when its own is gone, and books nothing on another one', async (form, button) => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/index' })
  const { apiClient } = await import('@/utils/api/client')
  const { pets } = await apiClient.get<{ pets: PetProfile[] }>('/pets')
  const [first, , cared] = pets
  const { useAuthStore } = await import('@/stores/auth')
  useAuthStore().setSelectedPet(cared!)
  await app.go(`/pages/weight/${form}`)
  expect(app.seen(cared!.name, first!.name)).toEqual({ [cared!.name]: true, [first!.name]: false })

  app.answer('GET /pets', () => ({ pets: pets.filter(pet => pet !== cared) }))
  app.modules.phone.bus.emit('petUpdated')
  await app.settle()
  for (const _ of ['shown again', 'and once more']) {
    await app.go('/pages/setting/index')
    await app.back()
  }
  await app.tap(button)
  expect(app.seen('请选择宠物', first!.name)).toEqual({ 请选择宠物: true, [first!.name]: false })
})
