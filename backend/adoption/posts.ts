import type { AdoptionConfig, AdoptionPlace, AdoptionPost } from '../../src/pages/adoption/post'
import type { PetType } from '../../src/pages/adoption/square/square'
import { takeReport } from '../community/reports'
import {
  area,
  bodyOf,
  bornOn,
  caller,
  idOf,
  notFound,
  numberOf,
  ok,
  oneOf,
  refuse,
  signedIn,
  textOf,
  type Call,
  type Input,
  type Paged,
} from '../http'
import { petTypes } from '../pet/pets'
import { monthsSince } from '../times'
import { findUser, placeOf, type User } from '../user/users'
import { publishAssurance, questions } from './config'
import type { Post } from './records'
import { cancelAgreement, favorites, findIntention, findPost, intentions, newId, posts } from './store'

const GUEST_PAGES = 2

const breedName = (typeId?: number, breedId?: number) =>
  petTypes.find(({ id }) => id === typeId)?.breeds.find(({ id }) => id === breedId)?.name

function ageOf(birthDate: string): string {
  if (!birthDate) return ''
  const months = monthsSince(birthDate)
  if (months < 1) return '未满月'
  return months < 12 ? `${months}个月` : `${Math.floor(months / 12)}岁`
}

/** Others learn the district and the name of the place, and never a door number. */
const publicPlace = ({ country, province, city, district, location_name, latitude, longitude }: AdoptionPlace): AdoptionPlace => ({
  country,
  province,
  city,
  district,
  location_name,
  latitude,
  longitude,
})

export function postRecord(post: Post, viewer?: User): AdoptionPost {
  const giver = findUser(post.giverId)!
  const applications = intentions.filter(({ postId }) => postId === post.id)
  return {
    id: post.id,
    pet_name: post.name,
    photos: post.photos,
    remark: post.remark,
    pet_type_id: post.typeId,
    pet_type_name: petTypes.find(({ id }) => id === post.typeId)?.name,
    pet_breed_id: post.breedId,
    pet_breed_name: breedName(post.typeId, post.breedId),
    age_label: ageOf(post.birthDate),
    birth_date: post.birthDate,
    gender: post.gender,
    sterilized: post.sterilized,
    ...publicPlace(post.place),
    status: post.status,
    deleted_at: post.deletedAt ? new Date(post.deletedAt).toISOString() : undefined,
    create_time: new Date(post.createdAt).toISOString(),
    view_count: post.views,
    intention_count: applications.length,
    favorite_count: [...favorites.values()].filter(saved => saved.has(post.id)).length,
    is_owner: post.giverId === viewer?.id,
    is_favorited: viewer ? (favorites.get(viewer.id)?.has(post.id) ?? false) : false,
    has_applied: applications.some(({ applicantId }) => applicantId === viewer?.id),
    require_verified_applicants: post.verifiedOnly,
    assurance_snapshot: post.verifiedOnly ? publishAssurance : undefined,
    publisher: { id: giver.id, nickname: giver.nickname, avatar: giver.avatar, is_verified: giver.verified },
    accepted_intention_id: post.adoptedBy,
    adopted_intention_id: post.adoptedBy,
  }
}

/** An archive stays open for the giver and for the one who adopted. */
export const maySee = ({ deletedAt, giverId, adoptedBy }: Post, viewer?: User) =>
  !deletedAt || (viewer !== undefined && [giverId, findIntention(adoptedBy ?? 0)?.applicantId].includes(viewer.id))

export function postOfPath(call: Call): Post {
  const post = findPost(idOf(call.req.param('id')))
  return post && maySee(post, call.get('user')) ? post : notFound('该领养信息可能已下架或被删除')
}

function ownPost(call: Call): Post {
  const post = postOfPath(call)
  return post.giverId === caller(call).id && !post.deletedAt ? post : refuse(403, 'NOT_YOURS', '只能管理自己发布的领养信息')
}

/** The place that came along, else the one that the network told. */
export function placeFrom(input: Input, user: User): AdoptionPlace {
  if (input.latitude === undefined) {
    const { country_name: country, city_name: city, latitude, longitude } = placeOf(user)
    return { country, city, latitude, longitude }
  }
  const text = (name: string) => textOf(input[name], { name: '地区', max: 200 })
  return {
    country: text('country'),
    province: text('province'),
    city: text('city'),
    district: text('district'),
    location_name: text('location_name'),
    address_detail: text('address_detail'),
    latitude: numberOf(input.latitude, { name: '所在地区', min: -90, max: 90 }),
    longitude: numberOf(input.longitude, { name: '所在地区', min: -180, max: 180 }),
  }
}

const STERILIZED = { '1': true, '0': false, '': undefined }

function postFrom(input: Input) {
  const photos = (Array.isArray(input.photos) ? input.photos : []).filter(photo => typeof photo === 'string' && photo)
  if (!photos.length) refuse(400, 'INVALID_INPUT', '请至少上传 1 张宠物照片')
  if (photos.length > 6) refuse(400, 'INVALID_INPUT', '最多上传 6 张照片')
  const typeId = input.pet_type_id ? idOf(input.pet_type_id) : undefined
  const breedId = input.pet_breed_id ? idOf(input.pet_breed_id) : undefined
  if (breedId && !breedName(typeId, breedId)) refuse(400, 'INVALID_INPUT', '品种不正确')
  return {
    photos: photos as string[],
    name: textOf(input.pet_name, { name: '宠物名称', min: 1, max: 20 }),
    remark: textOf(input.remark, { name: '宠物介绍', max: 300 }),
    typeId,
    breedId,
    gender: oneOf(input.gender ?? '', ['male', 'female', ''], '性别'),
    birthDate: input.birth_date ? bornOn(input.birth_date, '出生日期') : '',
    sterilized: STERILIZED[oneOf(input.sterilized ?? '', ['1', '0', ''], '绝育状态')],
    verifiedOnly: input.require_verified_applicants === true,
  }
}

function verifiedGiver(call: Call): User {
  const user = caller(call)
  if (!user.verified) refuse(403, 'PUBLISHER_REAL_NAME_REQUIRED', '发布领养信息前需完成平台实名认证')
  return user
}

export const adoptionPosts = area()

adoptionPosts.get('/adoption/config', call => ok<AdoptionConfig>(call, { questions, publishAssurance }))
adoptionPosts.get('/adoption/pet-options', call =>
  ok<{ types: PetType[] }>(call, { types: petTypes.map(({ id, name }) => ({ id, name })) }),
)

adoptionPosts.get('/adoption/posts', call => {
  const { keyword = '', typeId, gender, page = '1', pageSize = '8' } = call.req.query()
  const asked = Math.max(1, Math.trunc(Number(page)) || 1)
  const size = Math.min(50, Math.max(1, Math.trunc(Number(pageSize)) || 8))
  if (!call.get('user') && asked > GUEST_PAGES) refuse(403, 'ADOPTION_LOGIN_REQUIRED_FOR_MORE', '登录后查看更多领养内容')
  const word = keyword.trim().toLowerCase()
  const found = posts
    .filter(post => post.status === 'active' && !post.deletedAt)
    .filter(post => !typeId || post.typeId === Number(typeId))
    .filter(post => !gender || post.gender === gender)
    .filter(({ name, remark, typeId: type, breedId, place }) =>
      [name, remark, breedName(type, breedId), place.city, place.district].join('\n').toLowerCase().includes(word),
    )
    .toSorted((one, other) => other.createdAt - one.createdAt)
  return ok<Paged<{ posts: AdoptionPost[] }>>(call, {
    posts: found.slice((asked - 1) * size, asked * size).map(post => postRecord(post, call.get('user'))),
    pagination: { page: asked, pages: Math.ceil(found.length / size), total: found.length, limit: size },
  })
})

adoptionPosts.get('/adoption/posts/:id', call => {
  const post = postOfPath(call)
  const viewer = call.get('user')
  if (viewer?.id !== post.giverId) post.views += 1
  return ok<{ post: AdoptionPost }>(call, { post: postRecord(post, viewer) })
})

adoptionPosts.post('/adoption/posts', signedIn, async call => {
  const user = verifiedGiver(call)
  const input = await bodyOf(call)
  const post: Post = {
    ...postFrom(input),
    id: newId(),
    giverId: user.id,
    place: placeFrom(input, user),
    status: 'active',
    createdAt: Date.now(),
    views: 0,
  }
  posts.push(post)
  return ok<{ post: AdoptionPost }>(call, { post: postRecord(post, user) })
})

adoptionPosts.put('/adoption/posts/:id', signedIn, async call => {
  const post = ownPost(call)
  const user = verifiedGiver(call)
  if (post.status === 'adopted') refuse(409, 'ALREADY_ADOPTED', 'TA已经有新家了，不能再修改')
  const input = await bodyOf(call)
  Object.assign(post, postFrom(input), input.latitude !== undefined && { place: placeFrom(input, user) })
  return ok<{ post: AdoptionPost }>(call, { post: postRecord(post, user) })
})

adoptionPosts.put('/adoption/posts/:id/status', signedIn, async call => {
  const post = ownPost(call)
  const status = oneOf((await bodyOf(call)).status, ['active', 'paused'], '状态')
  if (post.status === 'adopted') refuse(409, 'ALREADY_ADOPTED', 'TA已经有新家了')
  post.status = status
  return ok(call)
})

adoptionPosts.delete('/adoption/posts/:id', signedIn, call => {
  const post = ownPost(call)
  if (post.status === 'adopted') {
    post.deletedAt = Date.now()
    return ok<{ soft_deleted: boolean; deleted_at: string }>(call, {
      soft_deleted: true,
      deleted_at: new Date(post.deletedAt).toISOString(),
    })
  }
  for (const intention of intentions.filter(({ postId }) => postId === post.id)) {
    cancelAgreement(intention)
    intentions.splice(intentions.indexOf(intention), 1)
  }
  posts.splice(posts.indexOf(post), 1)
  return ok(call)
})

adoptionPosts.post('/adoption/posts/:id/favorite', signedIn, call => {
  const [post, user] = [postOfPath(call), caller(call)]
  const saved = favorites.get(user.id) ?? favorites.set(user.id, new Set()).get(user.id)!
  const favorited = !saved.delete(post.id)
  if (favorited) saved.add(post.id)
  return ok<{ favorited: boolean }>(call, { favorited })
})

adoptionPosts.post('/adoption/posts/:id/report', signedIn, call => {
  postOfPath(call)
  return takeReport(call)
})

adoptionPosts.get('/adoption/my/posts', signedIn, call => {
  const own = posts.filter(({ giverId }) => giverId === caller(call).id).toSorted((one, other) => other.createdAt - one.createdAt)
  return ok<{ posts: AdoptionPost[] }>(call, { posts: own.map(post => postRecord(post, caller(call))) })
})

adoptionPosts.get('/adoption/my/favorites', signedIn, call => {
  const saved = [...(favorites.get(caller(call).id) ?? [])].map(findPost).filter(post => post && maySee(post, caller(call)))
  return ok<{ posts: AdoptionPost[] }>(call, { posts: saved.toReversed().map(post => postRecord(post!, caller(call))) })
})
