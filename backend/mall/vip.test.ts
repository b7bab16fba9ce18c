import { expect, it } from 'vitest'

import type { VipStatus } from '../../src/pages/vip/membership'
import { call } from '../../test/backend'

it('makes members of those alone who have paid Apple, for what they paid', async () => {
  const buy = async (who: string, planKey: string) =>
    (await call<{ orderNo: string }>(who, 'POST', '/vip/orders/apple', { planKey })).data.orderNo
  const verify = async (who: string, orderNo: string, transactionId: string, plan: string) => {
    const signedTransactionInfo = JSON.stringify({ productId: `app.pawlyra.vip.${plan}` })
    return (await call(who, 'POST', '/vip/orders/apple/verify', { orderNo, transactionId, signedTransactionInfo })).code
  }
  const daysLeft = async () => (await call<VipStatus>('老陈', 'GET', '/vip/status')).data.remainingDays

  const year = await buy('老陈', 'year')
  expect([await verify('小满', year, 'first', 'year'), await verify('老陈', year, 'first', 'month')]).toEqual([
    'ORDER_NOT_FOUND',
    'APPLE_TRANSACTION_INVALID',
  ])
  expect([await verify('老陈', year, 'first', 'year'), await daysLeft()]).toEqual(['OK', 365])
  expect(await verify('小满', await buy('小满', 'year'), 'first', 'year')).toBe('APPLE_TRANSACTION_INVALID')
  // Whoever renews early keeps the days that are left.
  expect([await verify('老陈', await buy('老陈', 'month'), 'second', 'month'), await daysLeft()]).toEqual(['OK', 395])
})
