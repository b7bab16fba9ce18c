import { expect, it } from 'vitest'

import { startApp } from '../../../test/start-app'

const cat = { id: 1, name: '麻薯' }
const dog = { id: 2, name: '可乐' }

async function start(pets: object[]) {
  const app = await startApp({ signedIn: '艾米', open: '/pages/login/index', answers: { 'GET /pets': () => ({ pets }) } })
  const { useAuthStore } = await import('@/stores/auth')
  return { ...app, store: useAuthStore(), bus: app.modules.phone.bus }
}

it('keeps the selected pet as long as it is there, with its latest record', async () => {
  const { store, bus, answer, settle } = await start([cat, dog])
  expect(store.selectedPet).toEqual(cat)
  store.setSelectedPet(dog)

  const list = async (...pets: object[]) => {
    answer('GET /pets', () => ({ pets }))
    bus.emit('petUpdated')
    await settle()
    return store.selectedPet
  }
  expect(await list(cat, { ...dog, name: '可可' })).toEqual({ ...dog, name: '可可' })
  expect(await list(cat)).toEqual(cat)
  expect(await list()).toBeNull()
  expect(store.petList).toEqual([])
})

it('never takes an older list for a newer one, nor the pets of whoever has signed out', async () => {
  const { store, bus, answer, settle } = await start([cat])
  const lists: ((data: object) => void)[] = []
  answer('GET /pets', () => new Promise(resolve => lists.push(resolve)))
  const ask = async () => {
    bus.emit('petUpdated')
    await settle()
  }
  await ask()
  await ask()
  lists[1]!({ pets: [dog] })
  lists[0]!({ pets: [cat] })
  await settle()
  expect(store.petList).toEqual([dog])

  await ask()
  const { clearSession } = await import('@/utils/api/session')
  await clearSession()
  lists[2]!({ pets: [cat] })
  await settle()
  expect(store.petList).toEqual([])
})
