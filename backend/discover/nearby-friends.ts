import type { RawFriend } from '../../src/pages/activity/nearby-friends/friend'
import { area, caller, idOf, notFound, numberOf, ok, oneOf, pageOf, refuse, signedIn, type Paged } from '../http'
import { pets, type Pet } from '../pet/pets'
import { hasBlocked } from '../user/circles'
import { findUser, users, type User } from '../user/users'

interface Place {
  latitude: number
  longitude: number
}

/** The neighbourhood goes wherever somebody looks around: how far away each of them is, in metres. */
const NEIGHBOURS: Record<number, { metres: number; tags?: string[]; note?: string }> = {
  2: { metres: 260, tags: ['周六遛狗', '柯基', '会剪指甲', '能帮忙喂猫', '有备用猫砂', '爱聊天'], note: '出差的话，毛孩子可以放我这儿。' },
  102: { metres: 430, tags: ['上门喂猫', '英短'] },
  108: { metres: 680, tags: ['会拍照'], note: '给棉花拍照是我的正经事，也可以给你家的拍。' },
  10: { metres: 910, tags: ['想先云养猫'] },
  113: { metres: 1150, tags: ['柯基', '晚上八点遛狗'], note: '栗子腿短，等等我们。' },
  6: { metres: 1480, tags: ['兔子', '带着兔子搬过三次家的人'] },
  122: { metres: 1900, tags: ['夜班', '中华田园猫'], note: '白天在家，可以帮忙收快递和喂猫。' },
  105: { metres: 2240, tags: ['垂耳兔', '有多的干草'] },
  103: { metres: 2600, tags: ['萨摩耶', '掉毛', '大型犬', '公园东门', '可以摸'] },
  110: { metres: 3050 },
  8: { metres: 3400, tags: ['领养代替购买'], note: '楼下的流浪猫都归我管。' },
  104: { metres: 3720, tags: ['泰迪'] },
  118: { metres: 4100, tags: ['乌龟', '不着急'] },
  12: { metres: 4480 },
  121: { metres: 4930, tags: ['路过', '拉布拉多'], note: '开车路过，停两天，行李想找狗玩。' },
}
/** 小满 has moved to a quiet place. */
const ALONE = 3

const TYPES = ['all', 'dog', 'cat', 'other'] as const
const typeOf = ({ type }: Pet) => (type === '狗狗' ? 'dog' : type === '猫猫' ? 'cat' : 'other')

/** Where people were when they last looked around, until they clear it. */
const places = new Map<number, Place>()
const greetings = new Map<number, Set<number>>()

function metresBetween(one: Place, other: Place): number {
  const radians = Math.PI / 180
  const east = (one.longitude - other.longitude) * Math.cos(one.latitude * radians)
  return Math.round(Math.hypot(one.latitude - other.latitude, east) * radians * 6_371_000)
}

function distanceTo(user: User, here: Place): number {
  const place = places.get(user.id)
  return place ? metresBetween(here, place) : (NEIGHBOURS[user.id]?.metres ?? Infinity)
}

function friendFor(viewer: User, user: User, distance: number): RawFriend {
  const { tags, note = user.intro } = NEIGHBOURS[user.id] ?? {}
  const own = pets.filter(({ ownerId }) => ownerId === user.id)
  return {
    id: user.id,
    nickname: user.nickname,
    avatar: user.avatar,
    pet: own.map(({ name, breed }) => `${name} · ${breed}`).join('，'),
    tags,
    note,
    greeted: greetings.get(viewer.id)?.has(user.id),
    distance_m: distance,
  }
}

export const nearbyFriends = area()

nearbyFriends.get('/community/nearby-friends', signedIn, call => {
  const viewer = caller(call)
  const { latitude, longitude, radius, type } = call.req.query()
  const here = {
    latitude: numberOf(latitude, { name: '纬度', min: -90, max: 90 }),
    longitude: numberOf(longitude, { name: '经度', min: -180, max: 180 }),
  }
  const most = numberOf(radius, { name: '距离', max: 5000 })
  const wanted = oneOf(type, TYPES, '宠物类型')
  places.set(viewer.id, here)

  const isWanted = ({ id }: User) => wanted === 'all' || pets.some(pet => pet.ownerId === id && typeOf(pet) === wanted)
  const isStranger = (user: User) => user !== viewer && !user.disabled && !hasBlocked(viewer, user) && !hasBlocked(user, viewer)
  const around = users
    .filter(user => viewer.id !== ALONE && isStranger(user) && isWanted(user))
    .map(user => ({ user, distance: distanceTo(user, here) }))
    .filter(({ distance }) => distance <= most)
    .toSorted((one, other) => one.distance - other.distance)
  const { items, pagination } = pageOf(call, around)
  return ok<Paged<{ friends: RawFriend[] }>>(call, {
    friends: items.map(({ user, distance }) => friendFor(viewer, user, distance)),
    pagination,
  })
})

nearbyFriends.post('/community/nearby-friends/:id/greet', signedIn, call => {
  const { id } = findUser(idOf(call.req.param('id'))) ?? notFound('用户不存在')
  const viewer = caller(call)
  const greeted = greetings.get(viewer.id) ?? new Set<number>()
  if (greeted.has(id)) refuse(409, 'ALREADY_GREETED', '已经打过招呼了')
  greetings.set(viewer.id, greeted.add(id))
  return ok(call)
})

nearbyFriends.delete('/community/nearby-friends/location', signedIn, call => {
  places.delete(caller(call).id)
  return ok(call)
})
