import { expect, it } from 'vitest'

import { call as ask } from '../../test/backend'
import type { PetAlbumPhoto, PetAlbumSummary } from '../../src/utils/pet/album'
import type { PetProfile } from '../../src/utils/pet/profile'

interface Data {
  pets: PetProfile[]
  pet: PetProfile & { isDead: boolean }
  items: PetAlbumPhoto[]
  tabs: PetAlbumSummary['tabs']
  invitation: { code: string; status: string }
  alreadyAccepted: boolean
  inviteStatus: string
  lookupStatus: string
  collaborator: { id: number; phone?: string }
  decision: string
  collaborators: { id: number; displayName: string }[]
  pendingInvitations: object[]
}

const call = (who: string, method: string, path: string, body?: object) => ask<Data>(who, method, path, body)

const petsOf = async (who: string) => (await call(who, 'GET', '/pets')).data.pets
const addPet = async (who: string, profile: object = {}) =>
  call(who, 'POST', '/pets/add', { name: '汤圆', type: '猫猫', breed: '', gender: '未知', birth_date: '', avatar: '', ...profile })

it('lets only the owner change a pet, and forgets how exactly an old birthday was known', async () => {
  const { pet } = (await addPet('艾米', { birth_date: '2021-01-01', birth_date_precision: 'year' })).data
  const profile = { name: '汤圆', type: '猫猫', gender: '妹妹', birth_date: '2021-03-04' }
  expect((await call('老陈', 'PUT', `/pets/${pet.id}`, profile)).code).toBe('NOT_FOUND')
  expect((await call('艾米', 'PUT', `/pets/${pet.id}`, profile)).data.pet).not.toHaveProperty('birth_date_precision')

  const shared = (await petsOf('艾米')).find(one => one.collaboration_role === 'collaborator')!
  expect((await call('艾米', 'DELETE', `/pets/${shared.id}`)).code).toBe('NOT_OWNER')
  for (const wrong of [{ name: ' ' }, { name: '汤'.repeat(21) }, { gender: 'cat' }, { birth_date: '2999-01-01' }])
    expect((await addPet('艾米', wrong)).code, JSON.stringify(wrong)).toBe('INVALID_INPUT')
})

it('begins with the own pets, and tells no phone number that was not asked for', async () => {
  const [first] = await petsOf('老陈')
  expect(first!.collaboration_role).toBe('owner')
  const lookup = async (query: string) =>
    (await call('老陈', 'GET', `/pets/${first!.id}/collaborators/lookup?${query}`)).data.collaborator.phone
  expect([await lookup('phone=13800000001'), await lookup('identifier=%2B86 138 0000 0001'), await lookup('phone=0&userId=1')]).toEqual([
    '13800000001',
    '13800000001',
    undefined,
  ])
})

it('shares a pet with the one who was invited, until the owner ends it', async () => {
  const { pet } = (await addPet('艾米')).data
  const invite = async () => (await call('艾米', 'POST', `/pets/${pet.id}/invitations`, { targetUserId: 10, inviteMessage: '' })).data
  const { invitation, inviteStatus } = await invite()
  expect([inviteStatus, (await invite()).inviteStatus]).toEqual(['created', 'pending_existing'])
  const path = `/pets/invitations/${invitation.code}`
  expect((await call('', 'GET', path)).data).toEqual({ status: 'error' })
  expect((await call('小满', 'POST', `${path}/accept`)).code).toBe('NOT_FOUND')

  expect(await petsOf('准备养猫的阿宁')).toEqual([])
  const accept = () => call('准备养猫的阿宁', 'POST', `${path}/accept`)
  expect({ first: (await accept()).data.alreadyAccepted, again: (await accept()).data.alreadyAccepted }).toEqual({
    first: false,
    again: true,
  })
  expect((await petsOf('准备养猫的阿宁')).map(one => one.collaboration_role)).toEqual(['collaborator'])
  expect((await call('艾米', 'GET', `/pets/${pet.id}/collaborators/lookup?userId=10`)).data.lookupStatus).toBe('already_collaborator')

  const [carer] = (await call('艾米', 'GET', `/pets/${pet.id}/collaborators`)).data.collaborators
  await call('艾米', 'DELETE', `/pets/${pet.id}/collaborators/${carer!.id}`)
  expect(await petsOf('准备养猫的阿宁')).toEqual([])
  expect((await accept()).code).toBe('INVITATION_CLOSED')
})

it('leaves it to the owner who shares a pet, and invites nobody who has blocked them', async () => {
  const { id } = (await petsOf('艾米')).find(({ name }) => name === '奶茶')!
  const sharing = async (who: string) => (await call(who, 'GET', `/pets/${id}/collaborators`)).data
  const [carer] = (await sharing('艾米')).collaborators
  const invitation = { targetUserId: 5, inviteMessage: '' }
  const tries = [
    await call('老陈', 'POST', `/pets/${id}/invitations`, invitation),
    await call('老陈', 'GET', `/pets/${id}/collaborators/lookup?userId=5`),
    await call('老陈', 'DELETE', `/pets/${id}/collaborators/${carer!.id}`),
  ]
  expect(tries.map(({ code }) => code)).toEqual(['NOT_OWNER', 'NOT_OWNER', 'NOT_OWNER'])
  expect([(await sharing('艾米')).pendingInvitations.length > 0, (await sharing('老陈')).pendingInvitations]).toEqual([true, []])

  await call('Kiki', 'POST', '/user/blocks/1')
  expect((await call('艾米', 'POST', `/pets/${id}/invitations`, invitation)).code).toBe('BLOCKED_BY_USER')
  await call('Kiki', 'DELETE', '/user/blocks/1')
})

it('shows photos only to the one whose album they are in', async () => {
  const [photo] = (await call('艾米', 'GET', '/pet-album/photos')).data.items
  expect((await call('老陈', 'GET', `/pet-album/photos/${photo!.id}`)).code).toBe('NOT_FOUND')
  expect((await call('老陈', 'GET', `/pet-album/photos?ids=${photo!.id}`)).data.items).toEqual([])
})

it('weighs each kind in its own unit, which stays once there is a weight', async () => {
  const unitOf = ({ pet }: Pick<Data, 'pet'>) => (pet.weight_unit as { symbol: string }).symbol
  const profile = { name: '闪电', type: '其它', breed: '马', gender: '弟弟' }
  const { data } = await addPet('艾米', profile)
  const change = async (more: object) => unitOf((await call('艾米', 'PUT', `/pets/${data.pet.id}`, { ...profile, ...more })).data)
  expect([unitOf(data), await change({ type: '鸟', breed: '' }), await change({})]).toEqual(['kg', 'g', 'kg'])
  await call('艾米', 'POST', `/pets/${data.pet.id}/weights`, { weight: 480, unit: 'kg', recorded_at: new Date().toISOString() })
  expect(await change({ type: '鸟' })).toBe('kg')
})

it('knows a breed by its other names, and not under another type', async () => {
  const check = async (type: string, name: string) =>
    (await call('艾米', 'POST', `/pets/types/${type}/breeds/ai-check`, { name })).data.decision
  expect([
    await check('cat', '英国短毛猫'),
    await check('2', '柯基'),
    await check('2', '孟买猫'),
    await check('2', '孟买猫'),
    await check('other', '马'),
  ]).toEqual(['matched', 'reject', 'created', 'matched', 'created'])
})

it('keeps the photos of a deleted pet, and deletes only those of the one who asks', async () => {
  const { pet } = (await addPet('老陈')).data
  const summary = async () => (await call('老陈', 'GET', '/pet-album/summary')).data.tabs
  const before = await summary()
  const items = [{ imageUrl: 'http://localhost/uploads/pet/a.png' }]
  const [photo] = (await call('老陈', 'POST', '/pet-album/photos', { petId: pet.id, items })).data.items
  expect((await call('艾米', 'POST', '/pet-album/photos', { petId: pet.id, items })).code).toBe('NOT_FOUND')

  await call('老陈', 'DELETE', `/pets/${pet.id}`)
  await call('艾米', 'DELETE', '/pet-album/photos', { ids: [photo!.id] })
  const loose = (await call('老陈', 'GET', '/pet-album/photos?petId=uncategorized')).data.items
  expect(loose[0]).toMatchObject({ id: photo!.id, pet_id: null, pet: null })
  await call('老陈', 'DELETE', '/pet-album/photos', { ids: [photo!.id] })
  expect((await summary()).all.count).toBe(before.all.count)
})

it('starves a virtual pet that nobody feeds, and brings it back for members only', async () => {
  const { pet } = (await call('老陈', 'GET', '/virtual-pets/current')).data
  expect(pet.isDead).toBe(true)
  expect((await call('老陈', 'POST', `/virtual-pets/${pet.id}/feed`, { foodId: 1, quantity: 1 })).code).toBe('PET_DEAD')
  expect((await call('老陈', 'POST', `/virtual-pets/${pet.id}/revive`)).code).toBe('VIP_ONLY')
  expect((await call('艾米', 'POST', `/virtual-pets/${pet.id}/revive`)).code).toBe('NOT_FOUND')
  expect((await call('老陈', 'POST', '/virtual-pets/adopt', { petType: 'cat', name: '团子', gender: '' })).code).toBe('OK')
  expect((await call('老陈', 'GET', '/virtual-pets/current')).data.pet).toMatchObject({ name: '团子', isDead: false })
})
