import { computed, ref, shallowRef } from 'vue'

import { log, navigateTo, onShow, usePage } from '@/phone'
import { useAuthStore } from '@/stores/auth'
import { showAppModal, showAppToast, type ToastOptions } from '@/utils/device/feedback'
import { getPlatformLabel, isAndroidApp, isIosApp, isWeixinMiniProgram } from '@/utils/device/platform'
import { latestRun } from '@/utils/latest'
import { sendOpenReceipt } from '@/utils/mall/apple-receipt'
import { isPayCancelled, resolveVipPayErrorMessage } from '@/utils/mall/pay-errors'
import { onBackOnline } from '@/utils/page/events'
import { useSubmit } from '@/utils/page/submit'
import { withQuery } from '@/utils/paths'
import { trackEvent } from '@/utils/tracker'
import { resolveVipPlatformAllowed } from '@/utils/user/membership'

import { openAppStoreSubscriptions } from './apple'
import { loadPricing, loadStatus, planKeyOf, waitForVipActive, type VipPricing, type VipStatus } from './membership'
import { snapshotOf } from './plan-snapshot'
import type { VipPlan } from './plans'
import { purchaseVipPlan } from './purchase'

const tell = (title: string, type: ToastOptions['type']) => void showAppToast({ title, type })

export function useVipPage() {
  const auth = useAuthStore()
  const page = usePage()
  const ios = isIosApp()
  const miniProgram = isWeixinMiniProgram()

  const pricing = shallowRef<VipPricing>({ subtitle: '极简体验 · 专属关怀', plans: [], benefits: [], wechatOnly: false })
  const pricingState = ref<'loading' | 'ready' | 'failed'>('loading')
  /** Nothing as long as it isn't known whether this user is a member. */
  const vipStatus = shallowRef<VipStatus>()
  const statusFailed = ref(false)
  const statusReads = latestRun()
  const selectedKey = ref('')
  const agreementAccepted = ref(false)

  const signedIn = computed(() => Boolean(auth.userInfo))
  const selectedPlan = computed(() => pricing.value.plans.find(({ key }) => key === selectedKey.value))
  const currentKey = computed(() => (vipStatus.value?.isVip ? planKeyOf(vipStatus.value) : undefined))
  const pendingKey = computed(() => (vipStatus.value?.pendingChange ? vipStatus.value.nextPlanKey : undefined))
  const isUnavailable = (plan?: VipPlan) => !plan || (ios && !plan.appleProductId)

  const allowed = computed(() => resolveVipPlatformAllowed(pricing.value.pagePlatforms, miniProgram || ios || isAndroidApp()))
  /** Why nothing is sold here, in a title and a line. */
  const limit = computed(() => {
    const { wechatOnly, pagePlatforms } = pricing.value
    if (allowed.value && (!wechatOnly || miniProgram)) return undefined
    if (allowed.value) return { title: 'VIP 开通仅支持微信小程序', text: '请前往「Pawlyra」微信小程序完成开通与续费' }
    const title = '当前平台暂未开放 VIP'
    if (miniProgram) return { title, text: '当前渠道暂未开放，敬请期待' }
    const places = pagePlatforms?.map(platform => getPlatformLabel(platform)).join('、')
    return { title, text: places ? `请前往${places}查看开通` : '当前平台暂未开放，请稍后再试' }
  })

  const button = computed(() => {
    const plan = selectedPlan.value
    const isCurrent = ios && plan !== undefined && plan.key === currentKey.value
    const isPending = ios && plan !== undefined && plan.key === pendingKey.value
    const disabled = isUnavailable(plan) || isCurrent || isPending
    if (!signedIn.value) return { text: '登录后开通', disabled }
    if (!plan) return { text: '请选择套餐', disabled }
    if (isUnavailable(plan)) return { text: '该套餐暂不支持', disabled }
    return { text: isCurrent ? '当前套餐已订阅' : isPending ? '续期后生效' : '立即开通', disabled }
  })

  /** A late answer leaves alone what the user has chosen. */
  let chosenByHand = false

  function syncSelectedPlan() {
    if (chosenByHand && selectedPlan.value) return
    const { plans, defaultPlanKey } = pricing.value
    const wanted = plans.find(({ key }) => key === (currentKey.value ?? defaultPlanKey)) ?? plans.find(plan => !isUnavailable(plan))
    if (wanted) selectedKey.value = wanted.key
  }

  async function fetchPricing() {
    try {
      pricing.value = (await loadPricing()) ?? pricing.value
      pricingState.value = 'ready'
      syncSelectedPlan()
    } catch (error) {
      log.error('the prices of the membership could not be loaded', error)
      if (!pricing.value.plans.length) pricingState.value = 'failed'
    }
  }

  async function readStatus(silentError: boolean) {
    // As long as the backend has yet to hear what Apple was paid for, it can't say who is a member.
    if (ios && !(await sendOpenReceipt().catch(() => true))) throw new Error('a payment waits for its verdict')
    return loadStatus(silentError)
  }

  /** Answers nothing when it can't be read. */
  async function fetchVipStatus(silentError = false): Promise<VipStatus | undefined> {
    const user = auth.userInfo?.id
    const isLatest = statusReads.begin()
    statusFailed.value = false
    const status = user
      ? await readStatus(silentError).catch((error: unknown) => {
          log.error('the membership could not be read', error)
          return undefined
        })
      : undefined
    if (auth.userInfo?.id !== user) return undefined
    if (!isLatest()) return status
    // Who was no member may have paid since; a member stays one.
    if (status || !user || !vipStatus.value?.isVip) vipStatus.value = status
    statusFailed.value = Boolean(user) && !status
    syncSelectedPlan()
    return status
  }

  const load = () => Promise.all([fetchPricing(), fetchVipStatus()])

  onShow(() => void load())
  onBackOnline(() => (statusFailed.value || pricingState.value === 'failed') && load())

  function selectPlan(plan: VipPlan) {
    chosenByHand = true
    selectedKey.value = plan.key
    trackEvent('vip_plan_select', { plan: plan.key })
  }

  const { run: purchase } = useSubmit(
    async (plan: VipPlan) => {
      try {
        const { method } = await purchaseVipPlan(plan)
        trackEvent('vip_pay_success', { plan: plan.key, method })
        let status: VipStatus | undefined
        const active = await waitForVipActive(async () => (status = await fetchVipStatus(true)), { targetPlanKey: plan.key })
        return { active, status }
      } catch (error) {
        if (isPayCancelled(error)) tell('支付已取消', 'info')
        else {
          log.error('the membership could not be bought', error)
          // Apple may have been paid all the same; elsewhere nothing is sold on this page.
          const status = await fetchVipStatus(true)
          if (ios && status?.isVip && planKeyOf(status) === plan.key) return { active: true, status }
          if (signedIn.value) tell(status ? resolveVipPayErrorMessage(error) : '支付结果确认中，请稍后查看', 'error')
        }
        throw Object.assign(new Error('not paid'), { handled: true })
      }
    },
    {
      loading: { title: '处理中...', mask: true, timeoutMs: false },
      logged: 'no membership was bought',
      follow({ active, status }) {
        if (active) void showAppToast({ title: '开通成功', type: 'success', icon: 'success' })
        else if (!status) tell('支付结果确认中，请稍后查看', 'info')
        else if (ios && status.isVip) tell('已提交变更，下次续期生效', 'success')
        else tell('支付处理中，请稍后刷新', 'info')
      },
    },
  )

  async function acceptAgreement(): Promise<boolean> {
    const agreements = ios ? '《会员服务协议》和《自动续费协议》' : '《会员服务协议》'
    const { confirm } = await showAppModal({
      title: '请确认已阅读',
      content: `开通会员前请先阅读并同意${agreements}`,
      cancelText: '稍后再说',
      confirmText: '同意并继续',
    })
    if (confirm) agreementAccepted.value = true
    return confirm
  }

  /** Why this plan can't be bought now. */
  function obstacle(plan: VipPlan): [string, ToastOptions['type']] | undefined {
    const { isVip, isSubscription, provider } = vipStatus.value ?? {}
    if (ios && isVip && isSubscription && provider && provider !== 'apple')
      return ['当前账号已在其他平台开通VIP，请在原平台管理续订', 'warning']
    if (ios && plan.key === currentKey.value) return ['当前套餐已订阅', 'warning']
    if (pricing.value.wechatOnly && !miniProgram) return ['请前往微信小程序完成开通', 'warning']
    return isUnavailable(plan) ? ['该套餐暂未开放苹果内购', 'info'] : undefined
  }

  async function order() {
    // What is bought is what the user tapped for, whatever comes in while they read the agreement.
    const plan = selectedPlan.value
    if (!signedIn.value) return tell('请先登录', 'warning')
    if (!agreementAccepted.value && !(await acceptAgreement())) return
    if (!plan) return tell('请选择套餐', 'warning')
    // Nobody pays for what runs already: the answer to an earlier payment may have been lost.
    const before = vipStatus.value
    const status = await fetchVipStatus(true)
    if (!page.shown) return
    if (!status) return tell('会员状态同步失败，请稍后重试', 'error')
    const found = obstacle(plan)
    if (found) return tell(...found)
    if (status.isVip && !(before?.isVip && before.expireTime === status.expireTime)) return tell('会员已生效，无需重复开通', 'success')
    if (!isAndroidApp()) return void (await purchase(plan))
    if (!plan.key) return tell('套餐信息异常，请重新选择', 'error')
    await navigateTo(withQuery('/pages/vip/pay-method', { planKey: plan.key, plan: JSON.stringify(snapshotOf(plan)) }))
  }

  const { run: createVipOrder, busy: ordering } = useSubmit(order, { logged: 'a membership could not be ordered' })

  function handleManageSubscription() {
    openAppStoreSubscriptions().catch((error: unknown) => {
      log.error("the store's subscriptions did not open", error)
      tell('无法打开订阅管理', 'warning')
    })
  }

  return {
    ios,
    signedIn,
    pricing,
    pricingState,
    reload: load,
    vipStatus,
    statusFailed,
    limit,
    selectedPlan,
    isPending: computed(() => Boolean(selectedPlan.value && selectedPlan.value.key === pendingKey.value)),
    isUnavailable,
    selectPlan,
    agreementAccepted,
    button,
    ordering,
    createVipOrder,
    handleManageSubscription,
  }
}
