import { DAY, dayAt, MINUTE } from '../times'
import { findUser } from '../user/users'
import { addressOf } from './addresses'
import { productOf } from './goods'
import { addOrder, cancel, type Order } from './orders'

/** An order made so many minutes ago: what it holds, and how it went on. */
function sample(userId: number, ago: number, goods: [product: number, quantity: number, ...specs: string[]][], more: Partial<Order> = {}) {
  const user = findUser(userId)!
  const choices = goods.map(([id, quantity, ...values]) => {
    const product = productOf(id)
    return { choice: { product, specs: product.specs.filter(({ spec_value }) => values.includes(spec_value)) }, quantity }
  })
  const order = addOrder({ user, choices, address: addressOf(user, userId === 1 ? 1 : 4) })
  const createdAt = Date.now() - ago * MINUTE
  const paidAt = createdAt + 2 * MINUTE
  const isPaid = more.status !== undefined && more.status !== 'cancelled'
  const isSent = isPaid && more.status !== 'pending_delivery'
  // The last step was a while ago, not days.
  const pace = ((ago - 40) * MINUTE) / (more.stopsAt || 20)
  const day = dayAt(createdAt).replaceAll('-', '')
  Object.assign(order, { createdAt, no: `PW${day}${order.id}` }, isPaid && { paidAt }, isSent && { pace, shippedAt: paidAt + pace }, more)
  if (isSent)
    Object.assign(order, {
      company: more.company ?? 'shunfeng',
      shippingNo: `${more.company === 'jtexpress' ? 'JT' : 'SF'}14${String(order.id * 7919).padStart(11, '0')}`,
    })
  if (order.status === 'received' || order.status === 'completed') order.receivedAt = paidAt + 3 * DAY
  return order
}

export function addSampleOrders() {
  sample(1, 6, [[105, 1, 'L 90×65cm']], { remarks: '给老白的，请别提前拆封' })
  sample(1, 200, [[106, 1, '雾蓝']], { status: 'pending_delivery', stopsAt: 0 })
  sample(1, 2 * 24 * 60, [[101, 1, '5kg', '鸡肉']], { status: 'delivered', stopsAt: 5 })
  sample(
    1,
    3 * 24 * 60,
    [
      [107, 1, '6 罐'],
      [115, 2],
    ],
    { status: 'delivered', stopsAt: 7, company: 'jtexpress' },
  )
  sample(
    1,
    9 * 24 * 60,
    [
      [112, 1, '3m', '橙'],
      [113, 1],
    ],
    { status: 'received' },
  )
  cancel(sample(1, 16 * 24 * 60, [[109, 1]]))
  const first = sample(1, 62 * 24 * 60, [[101, 2, '1.5kg', '鸡肉']], { status: 'completed' })
  first.lines[0]!.review = { rating: 5, content: '奶茶吃了半年，从 6.4 减到 5.85 公斤，毛反而更亮了。' }
  sample(2, 5 * 24 * 60, [[102, 1, '12kg']], { status: 'delivered', stopsAt: 9 })
}
