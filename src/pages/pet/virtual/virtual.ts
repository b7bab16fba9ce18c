import { computed, ref } from 'vue'

import { apiClient } from '@/utils/api/client'
import { errorText } from '@/utils/errors'
import { useLoaded } from '@/utils/page/loaded'
import { openPage } from '@/utils/page/navigation'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

export interface VirtualPet {
  id: number
  name: string
  avatar: string
  isDead?: boolean
  expValue?: number
  hungerValue: number
  hungerMax: number
  hungerPercent: number
  ageDays: number
  stageLabel?: string
  petTypeLabel: string
}

export interface VirtualPetFood {
  id: number
  name: string
  icon?: string
  vipOnly?: boolean
  remainingClaims?: number
  claimedToday?: number
  claimLimit?: number
  quantity?: number
}

export interface VirtualPetDashboard {
  pet?: VirtualPet | null
  foods?: VirtualPetFood[]
  permissions?: { isVip?: boolean }
}

export interface FeedAnswer {
  gains?: { hunger?: number; exp?: number }
}

interface Flag {
  text: string
  tone: 'ok' | 'warn' | 'vip'
}

const LEVEL_STEP = 100

export const openMembership = () => void openPage('/pages/vip/index')

export function levelOf(expValue = 0) {
  const progress = expValue % LEVEL_STEP
  return { level: Math.floor(expValue / LEVEL_STEP) + 1, progress, toNext: LEVEL_STEP - progress }
}

interface FoodNow {
  /** For members only, and the user isn't one. */
  locked: boolean
  claimsLeft: boolean
  inStock: boolean
  isDead: boolean
}

/** The two things to know of a food at a glance. */
function foodFlags(food: VirtualPetFood, { locked, claimsLeft, inStock, isDead }: FoodNow): Flag[] {
  const flags: Flag[] = food.vipOnly ? [{ text: 'VIP专属', tone: 'vip' }] : []
  if (locked) return [...flags, { text: '仅VIP可领', tone: 'vip' }]

  flags.push(claimsLeft ? { text: '可领取', tone: 'ok' } : { text: '今日已领完', tone: 'warn' })
  if (isDead) flags.push({ text: '宠物已饿死', tone: 'warn' })
  else flags.push(inStock ? { text: '可喂养', tone: 'ok' } : { text: '库存不足', tone: 'warn' })
  return flags.slice(0, 2)
}

/** What the user may do with one food now, and how the bag says it. */
export function foodRules(
  food: VirtualPetFood,
  pet: VirtualPet | null | undefined,
  isVip: boolean,
  { claiming = false, feeding = false } = {},
) {
  const locked = food.vipOnly === true && !isVip
  const claimsLeft = (food.remainingClaims ?? 0) > 0
  const inStock = (food.quantity ?? 0) > 0
  const isDead = pet?.isDead === true
  const mayClaim = locked || claimsLeft
  const feedable = !locked && inStock && Boolean(pet) && !isDead && !feeding

  return {
    locked,
    claimable: claimsLeft && !locked && !claiming,
    claimEnabled: mayClaim && !claiming,
    claimText: claiming ? '领取中' : mayClaim ? '领取' : '不可领取',
    feedable,
    feedText: feeding ? '喂食中' : feedable ? '喂食' : locked ? 'VIP专属' : isDead ? '无法喂食' : '不可喂食',
    flags: foodFlags(food, { locked, claimsLeft, inStock, isDead }),
  }
}

const QUOTES = `["'“”‘’]+`

/** A line for the speech bubble: one line, without the quotes and the "嗯，" that come around it. */
export function sanitizeThoughtText(value: unknown, limit = 120): string {
  return String(value ?? '')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(new RegExp(`^${QUOTES}|${QUOTES}$`, 'g'), '')
    .replace(/^([嗯啊唔哈呃欸诶哦])\1*[，,。.!！?？\s]*/, '')
    .slice(0, limit)
}

export function useVirtualPet() {
  const chosenFoodId = ref<number>()
  const speech = ref('')
  let speechTimer: ReturnType<typeof setTimeout> | undefined

  const {
    value: dashboard,
    state,
    reload: fetchDashboard,
  } = useLoaded(async () => {
    const answer = (await apiClient.get<VirtualPetDashboard | null>('/virtual-pets/current')) ?? {}
    if (!answer.pet) hideSpeechBubble()
    return answer
  })
  const pet = computed(() => dashboard.value?.pet)
  const isVip = computed(() => dashboard.value?.permissions?.isVip === true)
  const foods = computed(() =>
    (dashboard.value?.foods ?? []).map(food => ({
      ...food,
      rules: foodRules(food, pet.value, isVip.value, { claiming: isClaiming(food), feeding: isFeeding(food) }),
    })),
  )
  type Food = (typeof foods.value)[number]
  const selectedFoodId = computed(() => (foods.value.find(({ id }) => id === chosenFoodId.value) ?? foods.value[0])?.id)

  function showFeedSpeech(line: string, duration = 3000) {
    hideSpeechBubble()
    speech.value = sanitizeThoughtText(line)
    speechTimer = setTimeout(hideSpeechBubble, duration)
  }

  function hideSpeechBubble() {
    clearTimeout(speechTimer)
    speech.value = ''
  }

  const { run: claim, isBusy: isClaiming } = useSubmit(
    (food: VirtualPetFood) => apiClient.post(apiPath`/virtual-pets/foods/${food.id}/claim`, {}, true),
    { single: true, done: '领取成功', failed: error => errorText(error, '领取失败，请稍后重试'), follow: () => fetchDashboard() },
  )
  const { run: feed, isBusy: isFeeding } = useSubmit(
    ({ id }: VirtualPetFood) =>
      apiClient.post<FeedAnswer | undefined>(apiPath`/virtual-pets/${pet.value!.id}/feed`, { foodId: id, quantity: 1 }, true),
    {
      failed: error => errorText(error, '喂食失败，请稍后重试'),
      follow(answer) {
        const gains = answer?.gains
        const effect = gains ? `饱腹值 +${gains.hunger ?? 0}，成长值 +${gains.exp ?? 0}。` : ''
        showFeedSpeech(`谢谢你喂我，感觉好多了。${effect}`)
        return fetchDashboard()
      },
    },
  )

  function claimFood(food: Food) {
    if (food.rules.locked) openMembership()
    else if (food.rules.claimable) void claim(food)
  }
  const feedFood = (food: Food) => food.rules.feedable && feed(food)

  const { run: revivePet, busy: reviving } = useSubmit(
    async () => pet.value && apiClient.post(apiPath`/virtual-pets/${pet.value.id}/revive`, {}, true),
    {
      done: '复活成功',
      failed: error => errorText(error, '复活失败，请稍后重试'),
      follow() {
        hideSpeechBubble()
        return fetchDashboard()
      },
    },
  )

  return {
    state,
    pet,
    isVip,
    foods,
    chosenFoodId,
    selectedFoodId,
    speech,
    reviving,
    fetchDashboard,
    hideSpeechBubble,
    claimFood,
    feedFood,
    revivePet,
  }
}
