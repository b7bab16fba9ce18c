import type { Product, ProductCategory } from '../../src/pages/mall/product'
import { area, bodyOf, caller, ok, pageOf, signedIn, type Call, type Paged } from '../http'
import { HOUR } from '../times'
import type { User } from '../user/users'
import { productOf } from './goods'
import { categories, shelf, type StoredProduct } from './shelf'

const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString()

/** For each user the products, and since when they are favourites. */
const favourites = new Map<number, Map<number, string>>([
  [
    1,
    new Map([
      [124, ago(2)],
      [109, ago(30)],
      [122, ago(24 * 12)],
      [101, ago(24 * 61)],
    ]),
  ],
])
const favouritesOf = ({ id }: User) => favourites.get(id) ?? favourites.set(id, new Map()).get(id)!

const card = ({ age: _age, detail: _detail, description: _description, specs: _specs, ...product }: StoredProduct) => product
const some = (call: Call, products: StoredProduct[]) => products.slice(0, Math.min(20, Number(call.req.query('limit')) || 6)).map(card)

const SORTS: Record<string, (one: StoredProduct, other: StoredProduct) => number> = {
  default: (one, other) => other.sales - one.sales,
  price_asc: (one, other) => one.price - other.price,
  price_desc: (one, other) => other.price - one.price,
}

export const products = area()

products.get('/products/hot', call => ok<{ products: Product[] }>(call, { products: some(call, shelf.toSorted(SORTS.default)) }))
products.get('/products/new', call =>
  ok<{ products: Product[] }>(call, {
    products: some(
      call,
      shelf.toSorted((one, other) => one.age - other.age),
    ),
  }),
)

products.get('/products/search', call => {
  const words = (call.req.query('keyword') ?? '').toLowerCase().split(/\s+/).filter(Boolean)
  const found = shelf.filter(({ name, subtitle, category, tags }) => {
    const text = [name, subtitle, category.name, ...(tags ?? [])].join(' ').toLowerCase()
    return words.every(word => text.includes(word) || [...word].every(letter => name.includes(letter)))
  })
  const { items, pagination } = pageOf(call, found.toSorted(SORTS[call.req.query('sort') ?? ''] ?? SORTS.default))
  return ok<Paged<{ products: Product[] }>>(call, { products: items.map(card), pagination })
})

products.get('/products', call => {
  const { items, pagination } = pageOf(call, shelf)
  return ok<Paged<{ products: Product[] }>>(call, { products: items.map(card), pagination })
})

products.get('/products/:id', call => {
  const { age: _, ...product } = productOf(call.req.param('id'))
  return ok<{ product: Product }>(call, { product })
})

products.get('/product-categories', call => ok<{ categories: ProductCategory[] }>(call, { categories }))

products.get('/product-favorites', signedIn, call => {
  const marked = [...favouritesOf(caller(call))].toSorted(([, one], [, other]) => other.localeCompare(one))
  const { items, pagination } = pageOf(call, marked)
  return ok<Paged<{ products: Product[] }>>(call, {
    products: items.map(([id, favorite_time]) => ({ ...card(productOf(id)), favorite_time })),
    pagination,
  })
})

products.get('/product-favorites/check/:id', signedIn, call =>
  ok<{ is_favorite: boolean }>(call, { is_favorite: favouritesOf(caller(call)).has(Number(call.req.param('id'))) }),
)

products.post('/product-favorites', signedIn, async call => {
  const { id } = productOf((await bodyOf(call)).product_id)
  favouritesOf(caller(call)).set(id, new Date().toISOString())
  return ok(call)
})

products.delete('/product-favorites/:id', signedIn, call => {
  favouritesOf(caller(call)).delete(Number(call.req.param('id')))
  return ok(call)
})
