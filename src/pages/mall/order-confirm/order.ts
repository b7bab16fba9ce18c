import { computed, ref, shallowRef } from 'vue'

import { log, now, onLoad, openerChannel, redirectTo, usePage } from '@/phone'
import type { Address } from '@/utils/address/book'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { getPlatformFamily } from '@/utils/device/platform'
import { errorText } from '@/utils/errors'
import { latestRun } from '@/utils/latest'
import { onAppEvent } from '@/utils/page/events'
import { goBack } from '@/utils/page/leave'
import { useLoaded } from '@/utils/page/loaded'
import { requireSignIn } from '@/utils/page/sign-in'
import { useSubmit } from '@/utils/page/submit'
import { usePageTimers } from '@/utils/page/timers'
import { withQuery } from '@/utils/paths'
import { recordsOf } from '@/utils/record'
import { trackEvent } from '@/utils/tracker'

import type { ProductOrder } from '../order'
import { couponDiscount, type UserCoupon } from './coupon'
import { draftFromQuery, normalizeOrderData, type DraftLine } from './draft'
import { goodsAmount, loadLines } from './lines'

const idsOf = (list: Address[]) => list.map(({ id }) => id).join()
const newKey = () => `${now()}-${Math.random().toString(16).slice(2)}`

export function useOrderConfirm() {
  const draft = shallowRef<DraftLine[]>()
  const addresses = ref<Address[]>([])
  const selectedAddress = ref<Address>()
  const availableCoupons = ref<UserCoupon[]>([])
  const selectedCoupon = ref<UserCoupon>()
  const remarks = ref('')
  const page = usePage()
  const timers = usePageTimers()
  const couponRuns = latestRun()
  const addressRuns = latestRun()
  let signedIn = false

  const { value, state, reload } = useLoaded(
    async () => loadLines(draft.value ?? []),
    error => {
      log.error('the products of an order could not be loaded', error)
      void showAppToast({ title: '加载失败', type: 'error' })
    },
  )
  const items = computed(() => value.value ?? [])
  const total = computed(() => goodsAmount(items.value))
  const discount = computed(() => couponDiscount(selectedCoupon.value, total.value))
  const toPay = computed(() => Math.max(0, total.value - discount.value))

  /** With `keep` no other address takes the place of the chosen one. When that is gone, the user says where the parcel goes. */
  async function loadAddresses({ keep = false } = {}) {
    const isLatest = addressRuns.begin()
    try {
      const answer = await apiClient.get<{ addresses?: unknown }>('/address/list', {}, true)
      if (!isLatest()) return
      const list = recordsOf<Address>(answer?.addresses)
      const chosen = list.find(({ id }) => id === selectedAddress.value?.id)
      // After a new sign-in the book is what it was, and so is the choice; with a new address it begins anew.
      const isKnown = idsOf(list) === idsOf(addresses.value)
      addresses.value = list
      selectedAddress.value = keep || (isKnown && chosen) ? chosen : (list.find(({ is_default }) => is_default === 1) ?? list[0])
    } catch (error) {
      log.error('the addresses for an order could not be loaded', error)
    }
  }

  async function loadCoupons() {
    if (total.value <= 0) return
    const isLatest = couponRuns.begin()
    const query = { status: 0, scope_type: 'mall', amount: total.value / 100 }
    const answer = await apiClient.get<{ coupons?: unknown }>('/coupons/user', query, true).catch((error: unknown) => {
      log.error('the coupons for an order could not be loaded', error)
      return undefined
    })
    if (!isLatest()) return
    availableCoupons.value = recordsOf<UserCoupon>(answer?.coupons)
    // Another phone may have used it. An order that was sent and not answered may have done so too: it keeps what it was sent with.
    if (answer && !open) selectedCoupon.value = availableCoupons.value.find(({ id }) => id === selectedCoupon.value?.id)
  }

  async function loadOrderItems() {
    await reload()
    void loadCoupons()
  }

  function load() {
    void loadOrderItems()
    void loadAddresses()
  }

  function applyOrderData(lines: DraftLine[] | undefined) {
    if (draft.value || !lines) return
    draft.value = lines
    if (signedIn) load()
  }

  const channel = openerChannel()
  onLoad(query => {
    channel?.on('mallOrderData', data => applyOrderData(normalizeOrderData(data)))
    applyOrderData(draftFromQuery(query))
    if (draft.value) return
    // A reload above this page has ended the order: it begins anew in the cart.
    if (page.reopened) return void goBack('/pages/mall/cart')
    void showAppToast({ title: '参数错误', type: 'error' })
    // The cart may still hand its draft over.
    timers.after(1500, () => !draft.value && goBack('/pages/mall/cart'))
  })
  requireSignIn(
    () => {
      signedIn = true
      if (draft.value) load()
    },
    { once: true },
  )
  onAppEvent('addressUpdated', () => draft.value && loadAddresses())
  onAppEvent('couponUpdated', () => draft.value && loadCoupons())

  /** What was sent first, unless it was refused. By its key the service finds the order that this may have made. */
  let open: { key: string; body: string; changed?: boolean } | undefined

  async function createOrder() {
    const cartIds = items.value.flatMap(({ cartId }) => cartId ?? [])
    const wish = {
      items: items.value.map(({ item }) => item),
      address_id: selectedAddress.value?.id,
      coupon_id: selectedCoupon.value?.id ?? null,
      remarks: remarks.value.trim() || null,
      source: getPlatformFamily(),
      ...(cartIds.length && { cart_ids: cartIds }),
    }
    const body = JSON.stringify(wish)
    const first = (open ??= { key: newKey(), body })
    first.changed ||= first.body !== body
    const answer = await apiClient.post<{ order?: ProductOrder }>('/product-orders', { ...wish, idempotency_key: first.key })
    return { id: answer?.order?.id, asWished: !first.changed }
  }

  const orderList = '/pages/mall/order-list?status=pending_payment'
  const { run, busy, leaving } = useSubmit(createOrder, {
    // Another address chosen now would come too late.
    loading: { title: '提交中...', mask: true, timeoutMs: false },
    // Whoever has gone back meanwhile isn't led to the payment, and should know of the order.
    done({ id, asWished }) {
      if (!id || !page.shown) return '订单创建成功，请前往订单列表支付'
      return asWished ? '' : '订单此前已提交，请核对'
    },
    failed: error => errorText(error, '提交失败，请重试', ['message']),
    refused() {
      open = undefined
      void loadOrderItems()
      void loadAddresses({ keep: true })
    },
    follow: ({ id }) => trackEvent('mall_order_create', { order_id: id, amount: toPay.value / 100 }),
    async leave({ id, asWished }) {
      const pay = withQuery('/pages/mall/pay-method', { orderId: id })
      // The next tap sends once more: another address may be chosen by then.
      if (id && asWished) return redirectTo(pay).catch(() => void (leaving.value = false))
      await new Promise<void>(resolve => timers.after(800, resolve))
      return redirectTo(id ? withQuery('/pages/mall/order-detail', { id }) : orderList)
    },
    after: 0,
  })

  function submitOrder() {
    if (!selectedAddress.value) void showAppToast({ title: '请选择收货地址', type: 'warning' })
    else if (!items.value.length) void showAppToast({ title: '购物车为空', type: 'info' })
    else void run()
  }

  return {
    draft,
    items,
    state,
    loadOrderItems,
    addresses,
    selectedAddress,
    loadAddresses,
    availableCoupons,
    selectedCoupon,
    loadCoupons,
    remarks,
    total,
    discount,
    toPay,
    submitOrder,
    submitting: computed(() => busy.value || leaving.value),
  }
}
