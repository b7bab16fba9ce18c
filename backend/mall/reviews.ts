import type { ProductReview, ProductReviewStats } from '../../src/pages/mall/product'
import { area, bodyOf, caller, numberOf, ok, pageOf, refuse, signedIn, textOf, type Call, type Paged } from '../http'
import { pictures } from '../pictures'
import { DAY } from '../times'
import { users, type User } from '../user/users'
import { productOf } from './goods'
import { ordersOf } from './orders'

interface Review extends ProductReview {
  productId: number
}

let lastId = 0

function addReview(productId: number, user: Pick<User, 'nickname' | 'avatar'>, review: Omit<ProductReview, 'id' | 'user'>): void {
  const { nickname, avatar } = user
  const created_at = review.created_at ?? new Date().toISOString()
  reviews.unshift({ id: (lastId += 1), productId, user: { nickname, avatar }, ...review, created_at })
}

const reviews: Review[] = []
const anonymous = { nickname: '匿名用户', avatar: '' }

type Told = [author: number, rating: number, content: string, more?: Partial<ProductReview>]

/** What people say of the goods, by product; the newest first. */
const told: Record<number, Told[]> = {
  101: [
    [
      1,
      5,
      '奶茶吃了半年，从 6.4 减到 5.85 公斤，毛反而更亮了。就是换粮头两天闻了闻走开了，拌点旧粮就好。',
      {
        images: [pictures.scene('cat', 3)],
        tags: ['质量很好', '性价比高'],
        reply_content: '替我们抱抱奶茶，离 5.4 公斤不远啦！',
        reply_time: new Date(Date.now() - 38 * DAY).toISOString(),
      },
    ],
    [4, 5, '第三包了。橘猫的体重终于不再往上走。', { tags: ['物流快速'] }],
    [8, 4, '颗粒有点小，吃得快的猫建议配慢食碗。'],
    [10, 5, ''],
    [
      5,
      3,
      '我家的只舔三文鱼味，鸡肉味一口不碰。',
      { images: [pictures.scene('black-cat', 2), pictures.product('bowl', 3)], tags: ['质量一般'] },
    ],
    [6, 5, '包装很严实，日期新鲜。', { tags: ['包装精美'] }],
    [2, 4, '给邻居家的猫买的，猫很满意，邻居也很满意。'],
  ],
  103: [
    [1, 5, '三只都在用，换砂频率从三天变成五天。', { tags: ['质量很好'] }],
    [3, 5, '兔子厕所也能用，团团没意见。', { images: [pictures.scene('rabbit', 1)] }],
  ],
  104: [[2, 5, '滴完别让它舔到，抱着看完一集电视就干了。']],
  105: [[8, 5, '十二岁的老狗第一晚就睡满了八小时。', { images: [pictures.scene('white-dog', 2)], tags: ['质量很好', '服务周到'] }]],
  107: [
    [
      4,
      2,
      '24 罐里瘪了两罐，客服当天补发了。',
      {
        tags: ['包装粗糙'],
        reply_content: '抱歉让您跑了一趟，我们已经换了更厚的箱子。',
        reply_time: new Date(Date.now() - 3 * DAY).toISOString(),
      },
    ],
  ],
  124: [[7, 5, '只有鸡胸肉，作为医生我放心，作为猫它也放心。']],
}

for (const [productId, list] of Object.entries(told)) {
  for (const [index, [author, rating, content, more]] of [...list.entries()].toReversed()) {
    const user = users.find(({ id }) => id === author)!
    addReview(Number(productId), user, {
      rating,
      content,
      created_at: new Date(Date.now() - (index * 11 + 4) * DAY).toISOString(),
      ...more,
    })
  }
}

export const reviewCalls = area()

const ofProduct = (call: Call) => {
  const { id } = productOf(call.req.param('id'))
  return reviews.filter(({ productId }) => productId === id)
}

reviewCalls.get('/product-order-reviews/product/:id', call => {
  const { items, pagination } = pageOf(call, ofProduct(call))
  return ok<Paged<{ reviews: ProductReview[] }>>(call, { reviews: items, pagination })
})

reviewCalls.get('/product-order-reviews/product/:id/stats', call => {
  const ratings = ofProduct(call).map(({ rating }) => rating)
  const average = ratings.reduce((sum, rating) => sum + rating, 0) / (ratings.length || 1)
  const counts = [5, 4, 3, 2, 1].map(star => [star, ratings.filter(rating => rating === star).length])
  return ok<{ stats: ProductReviewStats }>(call, {
    stats: { average_rating: Number(average.toFixed(1)), total_count: ratings.length, rating_distribution: Object.fromEntries(counts) },
  })
})

reviewCalls.post('/product-order-reviews', signedIn, async call => {
  const user = caller(call)
  const body = await bodyOf(call)
  const order = ordersOf(user).find(({ lines }) => lines.some(({ id }) => id === Number(body.order_item_id)))
  const line = order?.lines.find(({ id }) => id === Number(body.order_item_id))
  if (!order || !line || !['received', 'completed'].includes(order.status)) return refuse(409, 'NOT_REVIEWABLE', '收货后才能评价')
  if (line.review) refuse(409, 'ALREADY_REVIEWED', '这件商品已经评价过了')
  const rating = Math.round(numberOf(body.rating, { name: '评分', min: 1, max: 5 }))
  const content = textOf(body.content, { name: '评价内容', max: 500 })
  const texts = (value: unknown, name: string) => (Array.isArray(value) ? value.slice(0, 9).map(one => textOf(one, { name })) : [])
  const said = { rating, content, tags: texts(body.tags, '评价标签'), images: texts(body.images, '图片地址') }
  line.review = { rating, content }
  addReview(line.product.id, body.is_anonymous ? anonymous : user, said)
  if (order.lines.every(({ review }) => review)) order.status = 'completed'
  return ok(call)
})
