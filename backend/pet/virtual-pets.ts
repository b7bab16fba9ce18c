import type { FeedAnswer, VirtualPetDashboard } from '../../src/pages/pet/virtual/virtual'
import { area, bodyOf, caller, idOf, notFound, ok, oneOf, refuse, signedIn, textOf } from '../http'
import { pictures } from '../pictures'
import { DAY, HOUR, today } from '../times'
import type { User } from '../user/users'

const HUNGER_MAX = 100
/** A full pet starves after about four days without food. */
const HUNGER_AN_HOUR = 1

interface VirtualPet {
  id: number
  petType: 'cat' | 'dog'
  name: string
  gender: string
  avatar: string
  exp: number
  fed: number
  fedAt: number
  bornAt: number
}

const foods = [
  { id: 1, name: '冻干鸡肉粒', icon: pictures.product('can', 3), limit: 3, hunger: 10, exp: 8, vipOnly: false },
  { id: 2, name: '小鱼干', icon: pictures.product('fish', 2), limit: 2, hunger: 18, exp: 12, vipOnly: false },
  { id: 3, name: '能量骨头', icon: pictures.product('bone', 5), limit: 1, hunger: 25, exp: 20, vipOnly: false },
  { id: 4, name: '三文鱼大餐', icon: pictures.product('food', 7), limit: 2, hunger: 45, exp: 40, vipOnly: true },
]

const pet = (id: number, petType: 'cat' | 'dog', name: string, exp: number, fed: number, days: number): VirtualPet => ({
  id,
  petType,
  name,
  gender: '妹妹',
  avatar: pictures.pet(petType, id),
  exp,
  fed,
  fedAt: Date.now(),
  bornAt: Date.now() - days * DAY,
})

/** One lives, one has starved; whoever is not here has none yet. */
const kept = new Map<User['id'], VirtualPet>([
  [1, pet(1, 'cat', '布丁', 250, 62, 34)],
  [2, pet(2, 'dog', '闪电', 80, 0, 12)],
])
const bags = new Map<User['id'], Map<number, { quantity: number; claims: Map<string, number> }>>()

function slotOf(user: User, foodId: number) {
  const bag = bags.get(user.id) ?? new Map<number, { quantity: number; claims: Map<string, number> }>()
  bags.set(user.id, bag)
  const slot = bag.get(foodId) ?? { quantity: foodId === 1 ? 2 : 0, claims: new Map<string, number>() }
  bag.set(foodId, slot)
  return slot
}

const hungerOf = ({ fed, fedAt }: VirtualPet) => Math.max(0, Math.round(fed - ((Date.now() - fedAt) / HOUR) * HUNGER_AN_HOUR))
const isDead = (one: VirtualPet) => hungerOf(one) === 0

const STAGES: [number, string][] = [
  [500, '成年期'],
  [200, '成长期'],
  [0, '初见期'],
]

function petOf(user: User, id: string | undefined): VirtualPet {
  const own = kept.get(user.id)
  return own && own.id === idOf(id) ? own : notFound('虚拟宠物不存在')
}

const foodOf = (id: unknown) => foods.find(food => food.id === Number(id)) ?? notFound('食物不存在')

export const virtualPets = area()

virtualPets.get('/virtual-pets/current', signedIn, call => {
  const user = caller(call)
  const own = kept.get(user.id)
  return ok<VirtualPetDashboard>(call, {
    pet: own && {
      id: own.id,
      name: own.name,
      avatar: own.avatar,
      isDead: isDead(own),
      expValue: own.exp,
      hungerValue: hungerOf(own),
      hungerMax: HUNGER_MAX,
      hungerPercent: (hungerOf(own) / HUNGER_MAX) * 100,
      ageDays: Math.floor((Date.now() - own.bornAt) / DAY) + 1,
      stageLabel: STAGES.find(([least]) => own.exp >= least)?.[1],
      petTypeLabel: own.petType === 'cat' ? '猫咪' : '狗狗',
    },
    foods: foods.map(({ id, name, icon, limit, vipOnly }) => {
      const { quantity, claims } = slotOf(user, id)
      const claimedToday = claims.get(today()) ?? 0
      return { id, name, icon, vipOnly, quantity, claimedToday, claimLimit: limit, remainingClaims: limit - claimedToday }
    }),
    permissions: { isVip: user.isVip },
  })
})

virtualPets.post('/virtual-pets/foods/:id/claim', signedIn, call => {
  const user = caller(call)
  const food = foodOf(call.req.param('id'))
  const slot = slotOf(user, food.id)
  const claimed = slot.claims.get(today()) ?? 0
  if (food.vipOnly && !user.isVip) refuse(403, 'VIP_ONLY', '该食物仅限会员领取')
  if (claimed >= food.limit) refuse(400, 'CLAIMED', '今日已领完，明天再来吧')
  slot.claims.set(today(), claimed + 1)
  slot.quantity += 1
  return ok(call)
})

virtualPets.post('/virtual-pets/adopt', signedIn, async call => {
  const user = caller(call)
  const old = kept.get(user.id)
  if (old && !isDead(old)) refuse(400, 'PET_ALIVE', `${old.name}还在等你照顾呢`)
  const input = await bodyOf(call)
  const petType = oneOf(input.petType, ['cat', 'dog'], '宠物类型')
  const name = textOf(input.name, { name: '宠物名字', min: 1, max: 20 })
  kept.set(user.id, {
    ...pet((old?.id ?? user.id * 10) + 1, petType, name, 0, 80, 0),
    gender: oneOf(input.gender, ['弟弟', '妹妹', ''], '性别'),
    avatar: textOf(input.avatar, { name: '头像' }) || pictures.pet(petType, 1),
  })
  return ok(call)
})

virtualPets.post('/virtual-pets/:id/feed', signedIn, async call => {
  const user = caller(call)
  const own = petOf(user, call.req.param('id'))
  const food = foodOf((await bodyOf(call)).foodId)
  const slot = slotOf(user, food.id)
  if (isDead(own)) refuse(400, 'PET_DEAD', '宠物已经饿死，无法喂食')
  if (!slot.quantity) refuse(400, 'NO_STOCK', '食物库存不足')
  slot.quantity -= 1
  Object.assign(own, { fed: Math.min(HUNGER_MAX, hungerOf(own) + food.hunger), fedAt: Date.now(), exp: own.exp + food.exp })
  return ok<FeedAnswer>(call, { gains: { hunger: food.hunger, exp: food.exp } })
})

virtualPets.post('/virtual-pets/:id/revive', signedIn, call => {
  const user = caller(call)
  const own = petOf(user, call.req.param('id'))
  if (!user.isVip) refuse(403, 'VIP_ONLY', '开通会员后可复活宠物')
  if (!isDead(own)) refuse(400, 'PET_ALIVE', '宠物还活着，无需复活')
  Object.assign(own, { fed: 60, fedAt: Date.now() })
  return ok(call)
})
