import type { CartItem } from '../../src/pages/mall/cart-item'
import { area, bodyOf, caller, idOf, notFound, ok, refuse, signedIn } from '../http'
import type { User } from '../user/users'
import { choiceOf, priceOf, productOf, quantityOf, specFieldsOf, stockOf, type Choice } from './goods'

interface Line extends Choice {
  id: number
  quantity: number
}

let lastId = 0

/** The first spec of each group that is on the shelf. */
function sample(productId: number, quantity: number, values: string[] = []): Line {
  const product = productOf(productId)
  return { id: (lastId += 1), product, specs: product.specs.filter(({ spec_value }) => values.includes(spec_value)), quantity }
}

const carts = new Map<number, Line[]>([
  [1, [sample(104, 1, ['5–10kg']), sample(101, 2, ['1.5kg', '三文鱼']), sample(103, 3), sample(124, 1)]],
  [2, [sample(108, 2)]],
])

const cartOf = ({ id }: User) => carts.get(id) ?? carts.set(id, []).get(id)!
const lineOf = (user: User, id: string) => cartOf(user).find(line => line.id === idOf(id)) ?? notFound('购物车里没有这件商品')

/** Takes what was ordered out of the cart. */
export function removeFromCart(user: User, ids: unknown) {
  if (!Array.isArray(ids)) return
  const wanted = new Set(ids.map(Number))
  carts.set(
    user.id,
    cartOf(user).filter(({ id }) => !wanted.has(id)),
  )
}

function shown(line: Line): CartItem {
  const { id, product, specs, quantity } = line
  return {
    id,
    quantity,
    product: {
      id: product.id,
      name: product.name,
      main_image: product.main_image,
      price: product.price,
      original_price: product.original_price,
      stock: product.stock,
    },
    is_multi_spec: specs.length > 1,
    ...specFieldsOf(line),
    ...(specs.length && {
      spec: {
        spec_name: specs.length > 1 ? '规格' : specs[0]!.spec_name,
        spec_value: specs.map(({ spec_value }) => spec_value).join(' + '),
        price: priceOf(line) / 100,
        stock: stockOf(line),
      },
    }),
  }
}

const sameChoice = (one: Choice, other: Choice) =>
  one.product === other.product && one.specs.length === other.specs.length && one.specs.every(spec => other.specs.includes(spec))

const check = (line: Choice, quantity: number) => stockOf(line) < quantity && refuse(409, 'OUT_OF_STOCK', '库存不足')

export const cart = area()

cart.get('/cart', signedIn, call => ok<{ cartItems: CartItem[] }>(call, { cartItems: cartOf(caller(call)).map(shown) }))

cart.get('/cart/count', signedIn, call =>
  ok<{ count: number }>(call, { count: cartOf(caller(call)).reduce((sum, { quantity }) => sum + quantity, 0) }),
)

cart.post('/cart/add', signedIn, async call => {
  const body = await bodyOf(call)
  const choice = choiceOf(body)
  const lines = cartOf(caller(call))
  const known = lines.find(line => sameChoice(line, choice))
  const quantity = quantityOf(body.quantity) + (known?.quantity ?? 0)
  check(choice, quantity)
  if (known) known.quantity = quantity
  else lines.unshift({ id: (lastId += 1), ...choice, quantity })
  return ok(call)
})

cart.put('/cart/:id', signedIn, async call => {
  const line = lineOf(caller(call), call.req.param('id'))
  const quantity = quantityOf((await bodyOf(call)).quantity)
  check(line, quantity)
  line.quantity = quantity
  return ok(call)
})

cart.delete('/cart/:id', signedIn, call => {
  removeFromCart(caller(call), [lineOf(caller(call), call.req.param('id')).id])
  return ok(call)
})
