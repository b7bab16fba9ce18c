import { computed, ref } from 'vue'

import { log } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { showAppToast } from '@/utils/device/feedback'
import { errorText } from '@/utils/errors'
import { goBack } from '@/utils/page/leave'
import { useLoaded } from '@/utils/page/loaded'
import { useSubmit } from '@/utils/page/submit'
import { apiPath } from '@/utils/paths'

import type { OrderReviewStatus, ProductOrderItem } from '../order'

export interface ReviewForm {
  rating: number
  content: string
  tags: string[]
  is_anonymous: boolean
}

const newForm = (): ReviewForm => ({ rating: 5, content: '', tags: [], is_anonymous: false })

/** The reviews of an order's items: one form for each that has none yet. */
export function useOrderReviews(orderId: () => string) {
  const forms = ref(new Map<number, ReviewForm>())
  /** What the backend has taken since the order was loaded. */
  const sent = ref(new Map<number, ReviewForm>())

  const {
    value: order,
    state,
    reload,
  } = useLoaded(
    async () => (await apiClient.get<OrderReviewStatus>(apiPath`/product-order-reviews/order/${orderId()}/status`, {}, true))?.order,
    error => {
      log.error('the reviews of an order could not be loaded', error)
      void showAppToast({ title: '加载失败', type: 'error' })
    },
  )

  const items = computed(() =>
    (order.value?.items ?? []).map((item): ProductOrderItem => {
      const review = sent.value.get(item.id)
      return review ? { ...item, is_reviewed: true, review } : item
    }),
  )
  const unreviewed = computed(() => items.value.filter(({ is_reviewed }) => !is_reviewed))

  /** What was typed stays, however often the order is loaded. */
  async function loadOrderReviewStatus() {
    await reload()
    for (const { id } of unreviewed.value) if (!forms.value.has(id)) forms.value.set(id, newForm())
  }

  async function send({ id }: ProductOrderItem) {
    const form = { ...forms.value.get(id)! }
    await apiClient.post('/product-order-reviews', { order_item_id: id, images: [], ...form }, true)
    sent.value.set(id, form)
  }

  const {
    run: submitReviews,
    busy,
    leaving,
  } = useSubmit(
    async () => {
      const outcomes = await Promise.allSettled(unreviewed.value.map(send))
      const failed = outcomes.find(outcome => outcome.status === 'rejected')
      if (!failed) return
      await loadOrderReviewStatus()
      // Where only the answer was lost, nothing is left to review.
      if (unreviewed.value.length) throw failed.reason
    },
    {
      done: '评价成功',
      failed: error => errorText(error, '提交失败', ['message']),
      leave: () => goBack('/pages/mall/order-list'),
      after: 1500,
    },
  )

  return {
    order,
    state,
    items,
    unreviewed,
    formOf: ({ id }: ProductOrderItem) => forms.value.get(id),
    loadOrderReviewStatus,
    submitReviews,
    submitting: computed(() => busy.value || leaving.value),
  }
}
