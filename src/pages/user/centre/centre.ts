import { computed, ref, shallowRef } from 'vue'

import { log, navigateTo } from '@/phone'
import { useAuthStore, type UserInfo } from '@/stores/auth'
import { apiClient } from '@/utils/api/client'
import { currentSession } from '@/utils/api/session'
import { showAppToast } from '@/utils/device/feedback'
import { isWeixinMiniProgram } from '@/utils/device/platform'
import { toNumber } from '@/utils/numbers'
import { mayAct } from '@/utils/page/sign-in'
import { fetchPets } from '@/utils/pet/pets'
import { normalizeLevelInfo } from '@/utils/user/level'
import { canSellMembership, formatVipPlatforms, resolveVipPlatformAllowed, type VipPlatforms } from '@/utils/user/membership'
import { refreshUserInfo } from '@/utils/user/own-record'

import { describeGrowth } from './growth'

const warn = (title: string) => void showAppToast({ title, type: 'warning', icon: 'none' })

/** What the me tab shows of its user. The store holds the user and the pets, which other pages read. */
export function useUserCentre() {
  const auth = useAuthStore()
  const isVip = ref<boolean>()
  const vipPlatforms = shallowRef<VipPlatforms>()
  const vipAllowed = ref(true)
  const pendingOrders = ref(0)

  const signedIn = computed(() => auth.isLoggedIn)
  const user = computed((): UserInfo => auth.userInfo ?? {})
  const growth = computed(() => describeGrowth(normalizeLevelInfo(user.value.level_info), signedIn.value))
  const hasVip = computed(() => Boolean(user.value.is_vip ?? isVip.value))

  /** An answer or a failure of whoever has signed out meanwhile changes nothing. */
  async function load<Answer>(ask: () => Promise<Answer>, take: (answer: Answer | undefined) => unknown, failed: string) {
    const session = currentSession()
    let answer: Answer | undefined
    try {
      answer = await ask()
    } catch (error) {
      log.error(failed, error)
    }
    if (session === currentSession()) take(answer)
  }

  const loadUser = () => load(refreshUserInfo, answer => answer && typeof answer.is_vip !== 'boolean' && loadVip(), '获取个人信息失败:')
  const loadVip = () =>
    load(
      () => apiClient.get<{ isVip?: boolean } | undefined>('/vip/status'),
      answer => (isVip.value = answer?.isVip),
      '获取VIP状态失败:',
    )
  /** A pet that was added or deleted meanwhile is newer than the answer. */
  function loadPets() {
    const before = auth.petList
    return load(fetchPets, pets => pets && auth.petList === before && auth.setPetList(pets), '获取宠物列表失败:')
  }
  const loadOrders = () =>
    load(
      () => apiClient.get<{ stats?: { pending_payment?: number; pending_delivery?: number } } | undefined>('/product-orders/stats'),
      answer => (pendingOrders.value = toNumber(answer?.stats?.pending_payment) + toNumber(answer?.stats?.pending_delivery)),
      '获取商城订单统计失败:',
    )
  const loadVipPlatforms = () =>
    load(
      () => apiClient.get<{ pagePlatforms?: string[] } | undefined>('/vip/pricing'),
      answer => {
        if (answer) vipPlatforms.value = answer.pagePlatforms
        vipAllowed.value = resolveVipPlatformAllowed(answer?.pagePlatforms, canSellMembership())
      },
      '获取VIP展示平台配置失败:',
    )

  async function refresh() {
    if (!signedIn.value) {
      isVip.value = undefined
      pendingOrders.value = 0
      await loadVipPlatforms()
      return
    }
    await Promise.all([loadUser(), loadPets(), loadOrders(), loadVipPlatforms()])
  }

  const promptLogin = () => void mayAct('请先登录')

  function openMembership() {
    if (vipAllowed.value) return canSellMembership() ? void navigateTo('/pages/vip/index') : warn('请前往微信小程序或App开通')
    const elsewhere = isWeixinMiniProgram() ? '' : formatVipPlatforms(vipPlatforms.value)
    warn(elsewhere ? `请前往${elsewhere}开通` : '当前渠道暂未开放，敬请期待')
  }

  return { signedIn, user, growth, hasVip, pendingOrders, refresh, promptLogin, openMembership }
}
