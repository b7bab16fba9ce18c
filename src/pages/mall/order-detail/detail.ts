import { ref } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { latestRun } from '@/utils/latest'
import { useLoaded } from '@/utils/page/loaded'
import { apiPath } from '@/utils/paths'

import type { ExpressInfo, ExpressTrack, OrderReviewStatus, ProductOrder } from '../order'
import { isOrderAllReviewed, latestTrack, reviewedByStatus, shouldShowLogistics } from '../order-status'

/** An order, then where its parcel is, then whether it has been reviewed. */
export function useOrderDetail(orderId: () => string) {
  const latestLogistics = ref<ExpressTrack>()
  const allReviewed = ref(false)
  const runs = latestRun()

  const {
    value: order,
    state,
    reload,
  } = useLoaded(
    async quiet => {
      const path = apiPath`/product-orders/${orderId()}`
      return (await apiClient.get<{ order?: ProductOrder }>(path, {}, !quiet, { silentError: quiet }))?.order
    },
    error => {
      log.error('an order could not be loaded', error)
      void showAppToast({ title: '加载失败', type: 'error' })
    },
  )

  /** The order can be read without these. */
  const extra = <Answer>(path: string, quiet: boolean) =>
    apiClient
      .get<Answer>(path, {}, !quiet, { silentError: quiet })
      .catch((error: unknown) => log.warn('a part of an order could not be loaded', error))

  async function loadOrderDetail({ quiet = false } = {}) {
    const isLatest = runs.begin()
    if (!(await reload({ quiet })) || !order.value) return
    allReviewed.value = isOrderAllReviewed(order.value)
    if (shouldShowLogistics(order.value)) {
      const express = (await extra<ExpressInfo>(apiPath`/product-orders/${orderId()}/express`, quiet)) ?? undefined
      if (!isLatest()) return
      latestLogistics.value = latestTrack(express) ?? latestLogistics.value
      if (express?.pickupInfo) order.value = { ...order.value, pickupInfo: express.pickupInfo }
    }
    if (!['received', 'completed'].includes(order.value.status)) return
    const reviews = (await extra<OrderReviewStatus>(apiPath`/product-order-reviews/order/${orderId()}/status`, quiet)) ?? undefined
    if (isLatest()) allReviewed.value = reviewedByStatus(reviews) ?? allReviewed.value
  }

  return { order, state, latestLogistics, allReviewed, loadOrderDetail }
}
