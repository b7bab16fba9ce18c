import { expect, it } from 'vitest'

import type { ExpressInfo, MallOrderStatus, PickupInfo, ProductOrder } from './order'
import { getCurrentStatus, getDetailActions, getListActions, getPickupHint, isOrderAllReviewed, shouldShowPickupInfo } from './order-status'

const order = (status: string, more: Partial<ProductOrder> = {}) => ({ id: 1, order_no: '1', status: status as MallOrderStatus, ...more })

it('tells where a parcel is, and offers what fits', () => {
  const cases: [ExpressInfo['data'], string, string][] = [
    [{ ischeck: 1, state: '在途', stateCode: 0 }, 'express_received', '确认收货'],
    [{ state: '在途', stateCode: 0 }, 'express_in_transit', ''],
    [{ state: '派件', stateCode: 5 }, 'express_delivering', '确认收货'],
    [{ state: '', stateCode: 3 }, 'delivered', '确认收货'],
    [{ state: '?', stateCode: 9 }, 'delivered', '确认收货'],
  ]
  const seen = cases.map(([data]) => {
    const sent = order('delivered', { expressInfo: { success: true, data } })
    return [
      getCurrentStatus(sent),
      getDetailActions(sent, false)
        .map(({ text }) => text)
        .join(),
    ]
  })
  expect(seen).toEqual(cases.map(([, state, buttons]) => [state, buttons]))
})

it('offers the buttons of each status', () => {
  const buttons = (status: string, reviewed = false) => {
    const one = order(status, { all_reviewed: reviewed })
    return [getListActions(one), getDetailActions(one, reviewed)].map(list => list.map(({ text }) => text).join(' '))
  }
  expect(buttons('pending_payment')).toEqual(['立即支付 取消订单', '立即支付 取消订单'])
  expect(buttons('received')).toEqual(['查看物流 再次购买 评价商品', '评价商品 再次购买'])
  expect(buttons('completed', true)).toEqual(['查看物流 再次购买', '再次购买'])
  expect(buttons('delivered')).toEqual(['查看物流 确认收货', '确认收货'])
  expect(buttons('constructor')).toEqual(['', ''])
})

it('knows when everything is reviewed, and what to say of a pickup', () => {
  const item = { id: 1, product_name: '', price: 1, quantity: 1, is_reviewed: true }
  const orders = [
    order('received', { all_reviewed: false, items: [item] }),
    order('received', { items: [] }),
    order('received', { items: [item] }),
  ]
  expect(orders.map(isOrderAllReviewed)).toEqual([false, false, true])
  const pickups: [PickupInfo | undefined, boolean, string][] = [
    [undefined, false, ''],
    [{}, false, '暂无取件码信息'],
    [{ registeredAt: '2026' }, true, '包裹入站后会在这里显示取件码'],
    [{ pickupCodeFlag: true }, true, '已到驿站/快递柜，取件码待同步'],
  ]
  expect(pickups.map(([pickup]) => [shouldShowPickupInfo(pickup), getPickupHint(pickup)])).toEqual(
    pickups.map(([, shown, hint]) => [shown, hint]),
  )
})
