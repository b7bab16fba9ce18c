import type { PetAlbumPhoto, PetAlbumSummary } from '../../src/utils/pet/album'
import { communityPets } from '../community/people'
import { area, bodyOf, caller, idOf, notFound, ok, pageOf, refuse, signedIn, textOf, type Paged } from '../http'
import { pictures } from '../pictures'
import { HOUR } from '../times'
import type { User } from '../user/users'
import { petRecord, petsOf } from './pets'

interface Photo {
  id: number
  userId: number
  petId: number | null
  url: string
  takenAt: number
  publishedIn?: string
}

let lastId = 20_000

/** So many photos of the user's pets, ever further apart, every seventh of no pet in particular. */
function samples(userId: number, count: number, gap: number): Photo[] {
  const own = communityPets.filter(({ owner }) => owner === userId)
  return Array.from({ length: count }, (_, index) => {
    const pet = own[index % own.length]!
    return {
      id: (lastId += 1),
      userId,
      petId: index % 7 === 6 ? null : pet.id,
      url: pictures.scene(pet.animal, (index % 60) + 1),
      takenAt: Date.now() - index * gap * HOUR - HOUR,
      publishedIn: index % 11 === 3 ? '已发布到养宠分享' : undefined,
    }
  })
}

/** Newest first. One user has a really large album. */
let photos: Photo[] = [...samples(1, 64, 31), ...samples(2, 9, 50), ...samples(3, 5000, 5)]

/** The photos of a pet that is gone belong to none. */
function photosOf(user: User): Photo[] {
  const own = new Set(petsOf(user).map(({ id }) => id))
  return photos
    .filter(({ userId }) => userId === user.id)
    .map(photo => (photo.petId && !own.has(photo.petId) ? { ...photo, petId: null } : photo))
}

const recordFor = (user: User) => {
  const own = new Map(petsOf(user).map(pet => [pet.id, petRecord(pet, user)]))
  return ({ id, petId, url, takenAt, publishedIn }: Photo): PetAlbumPhoto => ({
    id,
    image_url: url,
    pet_id: petId,
    pet: petId ? (own.get(petId) ?? null) : null,
    create_time: new Date(takenAt).toISOString(),
    published_info: publishedIn ? { source_text: publishedIn } : null,
  })
}

export const petAlbum = area()

petAlbum.get('/pet-album/summary', signedIn, call => {
  const user = caller(call)
  const own = photosOf(user)
  const countOf = (petId: number | null) => own.filter(photo => photo.petId === petId).length
  const loose = countOf(null)
  const summary: PetAlbumSummary = {
    tabs: {
      all: { key: 'all', label: '全部', count: own.length },
      pets: petsOf(user).map(pet => ({
        key: String(pet.id),
        id: pet.id,
        label: pet.name,
        count: countOf(pet.id),
        pet: petRecord(pet, user),
      })),
      uncategorized: loose ? { key: 'uncategorized', label: '未分类', count: loose } : null,
    },
  }
  return ok<PetAlbumSummary>(call, summary)
})

petAlbum.get('/pet-album/photos', signedIn, call => {
  const user = caller(call)
  const { petId, ids } = call.req.query()
  if (ids) {
    const wanted = new Set(ids.split(',').map(Number))
    return ok<{ items: PetAlbumPhoto[] }>(call, {
      items: photosOf(user)
        .filter(({ id }) => wanted.has(id))
        .map(recordFor(user)),
    })
  }
  const wanted = petId === 'uncategorized' ? null : petId && idOf(petId)
  const { items, pagination } = pageOf(
    call,
    wanted === undefined || wanted === '' ? photosOf(user) : photosOf(user).filter(photo => photo.petId === wanted),
  )
  return ok<Paged<{ items: PetAlbumPhoto[] }>>(call, { items: items.map(recordFor(user)), pagination })
})

petAlbum.get('/pet-album/photos/:id', signedIn, call => {
  const id = idOf(call.req.param('id'))
  const photo = photosOf(caller(call)).find(one => one.id === id) ?? notFound('照片不存在或已被删除')
  return ok<{ photo: PetAlbumPhoto }>(call, { photo: recordFor(caller(call))(photo) })
})

petAlbum.post('/pet-album/photos', signedIn, async call => {
  const user = caller(call)
  const input = await bodyOf(call)
  const petId = idOf(input.petId)
  if (!petsOf(user).some(({ id }) => id === petId)) return notFound('宠物不存在或已被删除')
  if (!Array.isArray(input.items) || !input.items.length || input.items.length > 9)
    return refuse(400, 'INVALID_INPUT', '一次可保存1到9张照片')
  const created = input.items.map((item: { imageUrl?: unknown }): Photo => ({
    id: (lastId += 1),
    userId: user.id,
    petId,
    url: textOf(item.imageUrl, { name: '照片地址', min: 1 }),
    takenAt: Date.now(),
  }))
  photos.unshift(...created)
  return ok<{ items: PetAlbumPhoto[] }>(call, { items: created.map(recordFor(user)) })
})

petAlbum.delete('/pet-album/photos', signedIn, async call => {
  const { ids } = await bodyOf(call)
  const gone = new Set(Array.isArray(ids) ? ids.map(Number) : [])
  photos = photos.filter(({ id, userId }) => userId !== caller(call).id || !gone.has(id))
  return ok(call)
})

/** The photos of a new post: known ones say where they are shown, the others join the album if the writer wants that. */
export function showInPost(user: User, petId: number | null, addresses: string[], join: boolean) {
  const publishedIn = '已发布到养宠分享'
  for (const url of addresses) {
    const known = photos.find(photo => photo.userId === user.id && url.endsWith(photo.url))
    if (known) known.publishedIn = publishedIn
    else if (join) photos.unshift({ id: (lastId += 1), userId: user.id, petId, url, takenAt: Date.now(), publishedIn })
  }
}
