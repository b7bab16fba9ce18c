import { navigateTo } from '@/phone'
import { apiClient } from '@/utils/api/client'
import { errorText } from '@/utils/errors'
import { useSubmit } from '@/utils/page/submit'
import { apiPath, withQuery } from '@/utils/paths'

import { openProduct } from './open'
import type { MallOrderStatus, ProductOrder } from './order'
import { getProductId, type OrderAction } from './order-status'

/** What the buttons of an order do; the page shows the status, reads the order anew, and says what follows. */
export function useOrderActions(changed: (order: ProductOrder, status: MallOrderStatus) => unknown) {
  const isPaid = ({ status }: ProductOrder) => status === 'pending_delivery'

  const { run: cancelOrder } = useSubmit(
    ({ id }: ProductOrder) => apiClient.put(apiPath`/product-orders/${id}/cancel`, { cancel_reason: '用户取消' }),
    {
      ask: order => ({
        title: '取消订单',
        content: isPaid(order) ? '订单已支付，取消后将自动退款。确定要取消这个订单吗？' : '确定要取消这个订单吗？',
      }),
      loading: order => (isPaid(order) ? '退款申请中...' : '取消中...'),
      done: '取消成功',
      failed: error => errorText(error, '取消失败', ['message']),
      refused: order => changed(order, order.status),
      follow: (_, order) => changed(order, 'cancelled'),
    },
  )
  const { run: confirmReceive } = useSubmit(({ id }: ProductOrder) => apiClient.put(apiPath`/product-orders/${id}/receive`, {}, true), {
    ask: () => ({ title: '确认收货', content: '确认已收到商品吗？' }),
    done: '确认成功',
    failed: error => errorText(error, '操作失败', ['message']),
    refused: order => changed(order, order.status),
    follow: (_, order) => changed(order, 'received'),
  })

  const open = (page: string, { id }: ProductOrder) => void navigateTo(withQuery(page, { orderId: id }))
  const ways: Record<OrderAction['action'], (order: ProductOrder) => unknown> = {
    pay: order => open('/pages/mall/pay-method', order),
    cancel: cancelOrder,
    confirm: confirmReceive,
    logistics: order => open('/pages/mall/express-detail', order),
    rebuy: ({ items }) => openProduct(getProductId(items?.[0])),
    review: order => open('/pages/mall/order-review', order),
  }
  return (order: ProductOrder, action: OrderAction['action']) => void ways[action](order)
}
