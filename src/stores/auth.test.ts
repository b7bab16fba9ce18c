import { beforeEach, expect, it } from 'vitest'

import { startApp } from '../../test/start-app'

let store: ReturnType<typeof import('./auth').useAuthStore>
let events: string[]

beforeEach(async () => {
  const app = await startApp()
  store = (await import('./auth')).useAuthStore()
  events = []
  for (const name of ['auth:logged-in', 'auth:logged-out']) app.modules.phone.bus.on(name, () => events.push(name))
})

it('tells when a sign-in begins and ends', async () => {
  store.setToken(null)
  store.clearAuthState()
  expect([events, localStorage.getItem('android:hasEverLoggedIn')]).toEqual([[], null])
  store.setToken('one')
  store.setToken('two')
  store.logout({ emitEvents: false })
  store.setToken('three')
  store.logout()
  expect(events).toEqual(['auth:logged-in', 'auth:logged-in', 'auth:logged-out'])
  expect([store.token, localStorage.getItem('android:hasEverLoggedIn')]).toEqual(['', 'true'])
})

it('leaves nothing of its user in any store', async () => {
  const album = (await import('./pet-album')).usePetAlbumStore()
  store.setToken('one')
  album.setPublishDraft({ content: '只给自己看' })
  store.logout()
  expect(album.publishDraft).toBe(null)
})

it('keeps the selected pet in step with the list', () => {
  const [cat, dog] = [
    { id: 1, name: '团子' },
    { id: 2, name: '豆豆' },
  ]
  store.setPetList([cat!, dog!])
  store.setSelectedPet(cat!)
  store.updatePetInList(3, { name: '别人' })
  expect(store.selectedPet).toEqual(cat)
  store.updatePetInList(1, { name: '饭团' })
  expect([store.petList[0]!.name, store.selectedPet?.name]).toEqual(['饭团', '饭团'])
  store.removePetFromList(1)
  expect({ petList: store.petList.length, selectedPetId: store.selectedPetId, hasSelectedPet: store.hasSelectedPet }).toEqual({
    petList: 1,
    selectedPetId: null,
    hasSelectedPet: false,
  })
})

it('patches only a user who is there', () => {
  store.updateUserInfo({ nickname: '谁' })
  expect(store.userInfo).toBe(null)
  store.setUserInfo({ id: 1, nickname: '艾米' })
  store.updateUserInfo({ following_count: 3 })
  expect(store.userInfo).toEqual({ id: 1, nickname: '艾米', following_count: 3 })
})
