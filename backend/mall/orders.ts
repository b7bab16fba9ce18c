import type { MallOrderStatus, ProductOrderItem } from '../../src/pages/mall/order'
import type { Address } from '../../src/utils/address/book'
import { idOf, refuse, textOf, type Input } from '../http'
import { later } from '../later'
import { MINUTE, today } from '../times'
import { did } from '../user/deeds'
import type { User } from '../user/users'
import { addressOf } from './addresses'
import { removeFromCart } from './carts'
import { coupons, discountOf, usableCoupon, type Coupon } from './coupons'
import { choiceOf, priceOf, quantityOf, takeFromStock, yuan, type Choice } from './goods'

const PAY_WINDOW = 30 * MINUTE

interface OrderLine extends Choice {
  id: number
  quantity: number
  /** In fen. */
  price: number
  review?: { rating: number; content: string }
}

export interface Order {
  id: number
  userId: number
  no: string
  status: MallOrderStatus
  lines: OrderLine[]
  total: number
  discount: number
  address: Address
  couponId?: number
  remarks?: string
  createdAt: number
  paidAt?: number
  shippedAt?: number
  receivedAt?: number
  company?: string
  shippingNo?: string
  /** How long a step of its parcel takes; a new order's needs a minute, so that its whole way can be watched. */
  pace?: number
  /** The step at which the parcel stands still. */
  stopsAt?: number
}

export const orders: Order[] = []
let lastId = 5000
let lastLine = 0

export const amountToPay = ({ total, discount }: Order) => total - discount

function setCoupon(order: Order, used: boolean) {
  const coupon = coupons.find(({ id }) => id === order.couponId)
  if (coupon) coupon.used = used
}

export function cancel(order: Order) {
  order.status = 'cancelled'
  for (const line of order.lines) takeFromStock(line, -line.quantity)
  setCoupon(order, false)
}

/** When a parcel has done so many steps. */
export const timeOfStep = ({ paidAt = Date.now(), pace = MINUTE, receivedAt = Infinity }: Order, step: number) =>
  Math.min(paidAt + step * pace, receivedAt)

/** How many steps its parcel has done since the order was paid. */
export const stepsDone = ({ paidAt = Date.now(), pace = MINUTE, stopsAt = Infinity }: Order) =>
  Math.min(stopsAt, (Date.now() - paidAt) / pace)

/** What has happened to it by itself: nobody paid for half an hour, or the shop has sent it. */
function moveOn(order: Order): Order {
  if (order.status === 'pending_payment' && Date.now() >= order.createdAt + PAY_WINDOW) cancel(order)
  if (order.status === 'pending_delivery' && stepsDone(order) >= 1) {
    order.status = 'delivered'
    order.shippedAt = timeOfStep(order, 1)
    order.company ??= 'zhongtong'
    order.shippingNo ??= `7${String(order.id).padStart(13, '3')}`
  }
  return order
}

export const ordersOf = ({ id }: User) =>
  orders
    .filter(({ userId }) => userId === id)
    .map(moveOn)
    .toSorted((one, other) => other.createdAt - one.createdAt)

export const orderOf = (user: User, id: unknown): Order =>
  ordersOf(user).find(order => order.id === idOf(id)) ?? refuse(404, 'ORDER_NOT_FOUND', '订单不存在或无权访问')

/** A payment of an order that waits for none any more is refused. */
export function pay(order: Order) {
  if (moveOn(order).status !== 'pending_payment') refuse(409, 'ORDER_NOT_PAYABLE', '订单状态不正确，不能支付')
  order.status = 'pending_delivery'
  order.paidAt = Date.now()
  did({ id: order.userId }, 'product_order_paid', order.id)
}

interface Wish {
  user: User
  choices: { choice: Choice; quantity: number }[]
  address: Address
  coupon?: Coupon
  remarks?: string
}

export function addOrder({ user, choices, address, coupon, remarks }: Wish): Order {
  const lines = choices.map(({ choice, quantity }) => ({ id: (lastLine += 1), ...choice, quantity, price: priceOf(choice) }))
  const total = lines.reduce((sum, { price, quantity }) => sum + price * quantity, 0)
  const discount = coupon ? discountOf(coupon, total) : 0
  const id = (lastId += 1)
  const order: Order = {
    id,
    userId: user.id,
    no: `PW${today().replaceAll('-', '')}${id}`,
    status: 'pending_payment',
    lines,
    total,
    discount,
    address: { ...address },
    // A coupon that takes nothing off isn't spent.
    couponId: discount ? coupon?.id : undefined,
    remarks,
    createdAt: Date.now(),
  }
  for (const line of lines) takeFromStock(line, line.quantity)
  setCoupon(order, true)
  orders.push(order)
  // A timer can be a moment early.
  later(() => moveOn(order), PAY_WINDOW + 1000)
  if (!amountToPay(order)) pay(order)
  return order
}

/** Orders by the key that the app made for them: whoever sends the same one again gets the same order. */
const byKey = new Map<string, Order>()
/** Lines of carts that were ordered: another phone may still show them. */
const orderedLines = new Set<string>()

export function placeOrder(user: User, body: Input): Order {
  const key = `${user.id} ${textOf(body.idempotency_key, { name: '提交编号', min: 1, max: 100 })}`
  const known = byKey.get(key)
  if (known) return known
  const items = Array.isArray(body.items) ? (body.items as Input[]) : []
  if (!items.length) refuse(400, 'ORDER_EMPTY', '订单里没有商品')
  const cartIds = Array.isArray(body.cart_ids) ? body.cart_ids.map(Number) : []
  const lines = cartIds.map(id => `${user.id} ${id}`)
  if (lines.some(line => orderedLines.has(line))) refuse(409, 'ALREADY_ORDERED', '购物车里的商品已经下过单了')
  const choices = items.map(item => ({ choice: choiceOf(item), quantity: quantityOf(item.quantity) }))
  checkStock(choices)
  const order = addOrder({
    user,
    choices,
    address: addressOf(user, body.address_id),
    coupon: body.coupon_id ? usableCoupon(user, body.coupon_id) : undefined,
    remarks: textOf(body.remarks, { name: '备注', max: 200 }) || undefined,
  })
  byKey.set(key, order)
  for (const line of lines) orderedLines.add(line)
  removeFromCart(user, cartIds)
  return order
}

/** Two lines can want the same pieces. */
function checkStock(choices: Wish['choices']) {
  const wanted = new Map<{ stock: number }, number>()
  for (const { choice, quantity } of choices) {
    const { product, specs } = choice
    for (const place of specs.length ? specs : [product]) wanted.set(place, (wanted.get(place) ?? 0) + quantity)
    if ([...wanted].some(([{ stock }, pieces]) => stock < pieces)) refuse(409, 'OUT_OF_STOCK', `“${product.name}”库存不足`)
  }
}

export const itemOf = ({ id, product, specs, quantity, price, review }: OrderLine): ProductOrderItem => ({
  id,
  product_id: product.id,
  product_name: product.name,
  product_image: product.main_image,
  spec_name: specs.length > 1 ? '规格' : specs[0]?.spec_name,
  spec_value: specs.map(({ spec_value }) => spec_value).join(' + '),
  price: yuan(price),
  quantity,
  is_reviewed: review !== undefined,
  review,
})
