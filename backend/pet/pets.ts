import type { BreedCheckResult } from '../../src/pages/pet/profile/breed-check'
import type { PetProfile } from '../../src/utils/pet/profile'
import type { BackendPetType } from '../../src/utils/pet/types'
import { communityPets } from '../community/people'
import { area, bodyOf, bornOn, caller, idOf, notFound, ok, oneOf, refuse, signedIn, textOf, type Call, type Input } from '../http'
import { DAY, dayBefore, monthsSince } from '../times'
import { did } from '../user/deeds'
import type { User } from '../user/users'

export interface Pet extends Pick<
  PetProfile,
  'id' | 'name' | 'avatar' | 'type' | 'breed' | 'gender' | 'birth_date' | 'birth_date_precision' | 'weight'
> {
  ownerId: number
  /** In which its weights are recorded. */
  unit: keyof typeof UNITS
}

const UNITS = { kg: { symbol: 'kg', name: '千克' }, g: { symbol: 'g', name: '克' } }
/** Types and breeds that are weighed in grams. */
const SMALL = ['鸟', '仓鼠', '龙猫', '刺猬', '乌龟']
export const unitOf = ({ type, breed }: Pick<Pet, 'type' | 'breed'>) => (SMALL.some(kind => kind === type || kind === breed) ? 'g' : 'kg')

interface Carer {
  id: number
  petId: number
  userId: number
  acceptedAt: string
}

const daysAgo = (days: number) => new Date(Date.now() - days * DAY)

let lastId = 5000
export const newId = () => (lastId += 1)

export const pets: Pet[] = communityPets.map(({ id, owner, name, avatar, type, breed }, index) => ({
  id,
  ownerId: owner,
  name,
  avatar,
  type,
  breed,
  gender: ['弟弟', '妹妹', '未知'][index % 3],
  // Small animals don't grow as old as cats and dogs.
  birth_date: dayBefore(200 + ((index * 397) % (unitOf({ type, breed }) === 'g' ? 600 : 3600))),
  birth_date_precision: 'day',
  weight: '',
  unit: unitOf({ type, breed }),
}))

const named = (name: string) => pets.find(pet => pet.name === name)!
Object.assign(named('奶茶'), { birth_date: dayBefore(4 * 365 + 120) })
Object.assign(named('小灰'), { birth_date: dayBefore(2 * 365 + 60) })
Object.assign(named('豆包'), { birth_date: `${new Date().getFullYear() - 4}-01-01`, birth_date_precision: 'year' })
pets.push({
  id: 1900,
  ownerId: 6,
  name: '名字有二十个字那么长的一只小兔子叫短短呀',
  avatar: '',
  type: '兔兔',
  breed: '',
  gender: '未知',
  birth_date: '',
  weight: '',
  unit: 'kg',
})

export const carers: Carer[] = [
  { id: 1, petId: named('面包').id, userId: 1, acceptedAt: daysAgo(60).toISOString() },
  { id: 2, petId: named('奶茶').id, userId: 2, acceptedAt: daysAgo(21).toISOString() },
]

export const carerOf = (pet: Pet, user: User) => carers.find(({ petId, userId }) => petId === pet.id && userId === user.id)
/** The user's own ones first: forms begin with the first. */
export const petsOf = (user: User) => [...pets.filter(({ ownerId }) => ownerId === user.id), ...pets.filter(pet => carerOf(pet, user))]

/** The pet that the path names, for its owner and those who care for it too. */
export function petOf(call: Call): Pet {
  const id = idOf(call.req.param('id'))
  return petsOf(caller(call)).find(pet => pet.id === id) ?? notFound('宠物不存在或已被删除')
}

export function ownPetOf(call: Call): Pet {
  const pet = petOf(call)
  return pet.ownerId === caller(call).id ? pet : refuse(403, 'NOT_OWNER', '只有宠物主人可以这样做')
}

export const petRecord = (pet: Pet, user: User): PetProfile => {
  const { ownerId, unit, ...profile } = pet
  return {
    ...profile,
    age: pet.birth_date ? Math.floor(monthsSince(pet.birth_date) / 12) : 0,
    weight_unit: UNITS[unit],
    collaboration_role: ownerId === user.id ? 'owner' : 'collaborator',
  }
}

interface Breed {
  id: number
  name: string
  description?: string
}

const typeRows: [number, string, string[]][] = [
  [1, '狗狗', ['中华田园犬', '柯基', '金毛', '拉布拉多', '柴犬', '泰迪', '边境牧羊犬', '萨摩耶', '哈士奇', '其它']],
  [2, '猫猫', ['中华田园猫', '英短', '美短', '布偶', '橘猫', '暹罗', '缅因', '狸花猫', '其它']],
  [3, '兔兔', ['垂耳兔', '侏儒兔', '狮子兔', '其它']],
  [4, '鸟', ['虎皮鹦鹉', '玄凤鹦鹉', '文鸟', '其它']],
  [5, '其它', ['仓鼠', '龙猫', '刺猬', '乌龟', '其它']],
]
export const petTypes = typeRows.map(([id, name, breeds]) => ({
  id,
  name,
  breeds: breeds.map((breed, index): Breed => ({ id: id * 100 + index, name: breed })),
}))

/** Other names of breeds that the catalogue has. */
const SYNONYMS: Record<string, string> = {
  英国短毛猫: '英短',
  蓝猫: '英短',
  威尔士柯基: '柯基',
  贵宾: '泰迪',
  贵宾犬: '泰迪',
  土狗: '中华田园犬',
}

/** A name that the type can have: Chinese, short, and not obviously something else. */
const plausible = (name: string) => /^[一-龥]{1,10}$/.test(name) && !/恐龙|奥特曼|不知道|随便|机器/.test(name)

function profileFrom(input: Input): Omit<Pet, 'id' | 'ownerId' | 'weight' | 'unit'> {
  const birthDate = input.birth_date ? bornOn(input.birth_date, '生日') : ''
  return {
    name: textOf(input.name, { name: '宠物名字', min: 1, max: 20 }),
    type: textOf(input.type, { name: '宠物类型', min: 1, max: 20 }),
    breed: textOf(input.breed, { name: '品种', max: 30 }),
    gender: oneOf(input.gender, ['弟弟', '妹妹', '未知'], '性别'),
    avatar: textOf(input.avatar, { name: '照片' }),
    birth_date: birthDate,
    birth_date_precision:
      birthDate && input.birth_date_precision ? oneOf(input.birth_date_precision, ['year', 'month', 'day'], '生日') : undefined,
  }
}

export const petProfiles = area()

petProfiles.get('/pets', signedIn, call =>
  ok<{ pets: PetProfile[] }>(call, { pets: petsOf(caller(call)).map(pet => petRecord(pet, caller(call))) }),
)
petProfiles.get('/pets/options', call => ok<{ types: BackendPetType[] }>(call, { types: petTypes }))

petProfiles.post('/pets/add', signedIn, async call => {
  const profile = profileFrom(await bodyOf(call))
  const pet: Pet = { id: newId(), ownerId: caller(call).id, weight: '', unit: unitOf(profile), ...profile }
  pets.push(pet)
  did(caller(call), 'pet_created', pet.id)
  return ok<{ pet: PetProfile }>(call, { pet: petRecord(pet, caller(call)) })
})

petProfiles.post('/pets/types/:type/breeds/ai-check', signedIn, async call => {
  const named = { dog: 1, cat: 2, rabbit: 3, bird: 4, other: 5 }[call.req.param('type')]
  const type = petTypes.find(({ id }) => id === (named ?? Number(call.req.param('type')))) ?? notFound('宠物类型不存在')
  const name = textOf((await bodyOf(call)).name, { name: '品种名称', min: 1, max: 30 })
  const known = type.breeds.find(breed => breed.name === (SYNONYMS[name] ?? name))
  if (known)
    return ok<BreedCheckResult>(call, {
      decision: 'matched',
      breed: known,
      message: `已为你匹配到「${known.name}」`,
      normalizedName: known.name,
    })
  const elsewhere = petTypes.find(({ breeds }) => breeds.some(breed => breed.name === (SYNONYMS[name] ?? name)))
  if (elsewhere)
    return ok<BreedCheckResult>(call, { decision: 'reject', message: `「${name}」是${elsewhere.name}的品种，换个宠物类型试试` })
  if (!plausible(name))
    return ok<BreedCheckResult>(call, { decision: 'reject', message: `「${name}」不像${type.name}的品种，换个名字试试` })
  const breed: Breed = { id: newId(), name, description: '由宠友添加' }
  type.breeds.splice(-1, 0, breed)
  return ok<BreedCheckResult>(call, { decision: 'created', breed, message: '', normalizedName: name })
})

petProfiles.get('/pets/:id', signedIn, call => ok<{ pet: PetProfile }>(call, { pet: petRecord(petOf(call), caller(call)) }))

petProfiles.put('/pets/:id', signedIn, async call => {
  const pet = Object.assign(ownPetOf(call), profileFrom(await bodyOf(call)))
  if (!pet.weight) pet.unit = unitOf(pet)
  return ok<{ pet: PetProfile }>(call, { pet: petRecord(pet, caller(call)) })
})

petProfiles.delete('/pets/:id', signedIn, call => {
  pets.splice(pets.indexOf(ownPetOf(call)), 1)
  return ok(call)
})
