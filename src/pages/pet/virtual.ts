import { computed, ref, shallowRef } from 'vue'

import { log, navigateTo } from '@/phone'
import { apiClient } from '@/utils/api-client'
import { showAppToast } from '@/utils/app-feedback'
import { errorText } from '@/utils/errors'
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

interface VirtualPetDashboard {
  pet?: VirtualPet | null
  foods?: VirtualPetFood[]
  permissions?: { isVip?: boolean }
}

interface Flag {
  text: string
  tone: 'ok' | 'warn' | 'vip'
}

const SPEECH_TIME = 3000
const LEVEL_STEP = 100
const MEMBERSHIP = '/pages/vip/index'

export function levelOf(expValue = 0) {
  const progress = expValue % LEVEL_STEP
  return { level: Math.floor(expValue / LEVEL_STEP) + 1, progress, toNext: LEVEL_STEP - progress }
}

/** What the user may do with one food now, and how the bag says it. */
export function foodRules(
  food: VirtualPetFood,
  pet: VirtualPet | null | undefined,
  isVip: boolean,
  busy: { claiming?: boolean; feeding?: boolean } = {},
) {
  const locked = food.vipOnly === true && !isVip
  const canClaim = !locked && (food.remainingClaims ?? 0) > 0
  const inStock = (food.quantity ?? 0) > 0
  const canFeed = Boolean(pet && !pet.isDead) && !locked && inStock && !busy.feeding

  const claimFlag: Flag = locked
    ? { text: '仅VIP可领', tone: 'vip' }
    : canClaim
      ? { text: '可领取', tone: 'ok' }
      : { text: '今日已领完', tone: 'warn' }
  const feedFlag: Flag = pet?.isDead
    ? { text: '宠物已饿死', tone: 'warn' }
    : inStock
      ? { text: '可喂养', tone: 'ok' }
      : { text: '库存不足', tone: 'warn' }

  return {
    locked,
    canClaim: canClaim && !busy.claiming,
    claimEnabled: (locked || canClaim) && !busy.claiming,
    claimText: busy.claiming ? '领取中' : locked || canClaim ? '领取' : '不可领取',
    canFeed,
    feedText: busy.feeding ? '喂食中' : canFeed ? '喂食' : locked ? 'VIP专属' : pet?.isDead ? '无法喂食' : '不可喂食',
    flags: [...(food.vipOnly ? [{ text: 'VIP专属', tone: 'vip' } satisfies Flag] : []), claimFlag, ...(locked ? [] : [feedFlag])].slice(
      0,
      2,
    ),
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
  const dashboard = shallowRef<VirtualPetDashboard>()
  const selectedFoodId = ref<number>()
  const claimingId = ref<number>()
  const feedingId = ref<number>()
  const speech = ref('')
  let speechTimer: ReturnType<typeof setTimeout> | undefined

  const pet = computed(() => dashboard.value?.pet ?? null)
  const isVip = computed(() => dashboard.value?.permissions?.isVip === true)
  const foods = computed(() =>
    (dashboard.value?.foods ?? []).map(food => ({
      ...food,
      rules: foodRules(food, pet.value, isVip.value, { claiming: claimingId.value === food.id, feeding: feedingId.value === food.id }),
    })),
  )
  type Food = (typeof foods.value)[number]

  function say(line: string) {
    clearTimeout(speechTimer)
    speech.value = sanitizeThoughtText(line)
    speechTimer = setTimeout(hush, SPEECH_TIME)
  }

  function hush() {
    clearTimeout(speechTimer)
    speech.value = ''
  }

  async function load() {
    try {
      dashboard.value = (await apiClient.get<VirtualPetDashboard>('/virtual-pets/current')) ?? {}
    } catch (error) {
      log.error('the virtual pet could not be loaded', error)
      dashboard.value ??= {}
    }
    if (!foods.value.some(({ id }) => id === selectedFoodId.value)) selectedFoodId.value = foods.value[0]?.id
    if (!pet.value) hush()
  }

  const tell = (error: unknown, fallback: string) => void showAppToast({ title: errorText(error, fallback), type: 'error' })

  async function claimFood(food: Food) {
    if (claimingId.value !== undefined) return
    if (food.rules.locked) return void navigateTo(MEMBERSHIP)
    if (!food.rules.canClaim) return
    claimingId.value = food.id
    try {
      await apiClient.post(apiPath`/virtual-pets/foods/${food.id}/claim`, {}, true)
      void showAppToast({ title: '领取成功', type: 'success' })
      await load()
    } catch (error) {
      tell(error, '领取失败，请稍后重试')
    } finally {
      claimingId.value = undefined
    }
  }

  async function feedFood(food: Food) {
    if (!food.rules.canFeed || !pet.value) return
    feedingId.value = food.id
    try {
      const feeding = { foodId: food.id, quantity: 1 }
      const answer = await apiClient.post<{ gains?: { hunger?: number; exp?: number } }>(
        apiPath`/virtual-pets/${pet.value.id}/feed`,
        feeding,
        true,
      )
      const { gains } = answer ?? {}
      const effect = gains ? `饱腹值 +${gains.hunger ?? 0}，成长值 +${gains.exp ?? 0}。` : ''
      say(`谢谢你喂我，感觉好多了。${effect}`)
      await load()
    } catch (error) {
      tell(error, '喂食失败，请稍后重试')
    } finally {
      feedingId.value = undefined
    }
  }

  async function revivePet() {
    if (!pet.value) return
    try {
      await apiClient.post(apiPath`/virtual-pets/${pet.value.id}/revive`, {}, true)
      void showAppToast({ title: '复活成功', type: 'success' })
      hush()
      await load()
    } catch (error) {
      tell(error, '复活失败，请稍后重试')
    }
  }

  return {
    dashboard,
    pet,
    isVip,
    foods,
    selectedFoodId,
    speech,
    load,
    hush,
    claimFood,
    feedFood,
    revivePet,
    openMembership: () => navigateTo(MEMBERSHIP),
  }
}
