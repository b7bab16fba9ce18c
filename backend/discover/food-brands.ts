import type { CommentItem, CommentsAnswer, RepliesAnswer } from '../../src/utils/community/comments'
import type { FoodBrand } from '../../src/utils/discover/food-brands'
import { area, bodyOf, caller, idOf, notFound, numberOf, ok, pageOf, refuse, signedIn, textOf, type Call, type Paged } from '../http'
import { pictures } from '../pictures'
import { HOUR } from '../times'
import { findUser, placeOf, type User } from '../user/users'

interface Comment {
  id: number
  brandId: number
  userId: number
  text: string
  rating?: number
  anonymous: boolean
  parentId?: number
  replyTo?: string
  likedBy: Set<number>
  createdAt: number
}

/** The number of its bag says who looks out from it. */
const BRANDS: [name: string, country: string, description: string, rating: number, bag?: number][] = [
  ['山野猫粮', '中国', '鸡肉和南瓜，低脂配方，给想瘦又爱吃的猫。', 4.6, 1],
  ['Northfjord 北湾', '挪威', '整条鲱鱼入料，毛发会发光的那种。', 4.4, 2],
  ['小满谷物', '中国', '无谷低敏，颗粒小，适合小型犬。', 4.2, 4],
  ['Bark & Barley', '英国', '慢烘焙狗粮，闻起来像饼干。', 4.1, 6],
  ['提摩西先生', '美国', '兔子和龙猫的干草与主粮，一年两季收割。', 3.9, 5],
  ['海岛渔夫', '泰国', '罐头比干粮有名，肉块看得见。', 3.8, 3],
  ['老派农场', '法国', '配方三十年没变过，包装也没有。', 3.6],
  ['云上牧场', '新西兰', '羊肉风干粮，价格也在云上。', 3.5, 8],
  ['三餐四季', '中国', '按季节换配方，秋冬多一点油脂。', 3.4, 9],
  ['Purrfect Day', '加拿大', '六种鱼一起，挑食的猫先试试小包装。', 3.3, 7],
  ['汪先森', '中国', '性价比之选，多狗家庭常囤。', 3.1, 12],
  ['旷野', '澳大利亚', '袋鼠肉。是的，袋鼠。', 2.9, 10],
]

const brands = BRANDS.map(([name, country, description, system_rating, bag], index) => ({
  id: index + 1,
  name,
  country,
  description,
  system_rating,
  image_url: bag ? pictures.product('food', bag) : '',
  rating_description: index % 2 ? '' : '综合配料表、第三方检测和复购率给出，每季度更新一次。',
}))

const REMARKS: [userId: number, brandId: number, rating: number, text: string, hoursAgo: number][] = [
  [1, 1, 5, '奶茶从六点四公斤吃到五点八五，没有绝食抗议，已经是奇迹。', 300],
  [101, 1, 4, '颗粒偏小，橘猫直接用吸的。', 90],
  [7, 1, 4, '配料表干净，减重期可以考虑，记得逐步换粮。', 40],
  [2, 4, 5, '面包吃完会去舔袋子。', 20],
  [105, 5, 5, '糯米只认这个牌子的草。', 60],
  [104, 3, 3, '可乐吃了一周，便便正常，热情一般。', 130],
]
let lastId = 0
const comments = REMARKS.map(([userId, brandId, rating, text, hoursAgo]): Comment => ({
  id: (lastId += 1),
  brandId,
  userId,
  text,
  rating,
  anonymous: false,
  likedBy: new Set(),
  createdAt: Date.now() - hoursAgo * HOUR,
}))

const brandOf = (call: Call) => brands.find(({ id }) => id === idOf(call.req.param('id'))) ?? notFound('品牌不存在')
const commentOf = (call: Call) => comments.find(({ id }) => id === idOf(call.req.param('id'))) ?? notFound('评论不存在或已被删除')
const repliesTo = ({ id }: Comment) => comments.filter(({ parentId }) => parentId === id)

function recordFor(viewer: User | undefined, brand: (typeof brands)[number]): FoodBrand {
  const rated = comments.filter(({ brandId, rating }) => brandId === brand.id && rating)
  const own = rated.find(({ userId }) => userId === viewer?.id)
  return {
    ...brand,
    rating: rated.length ? rated.reduce((sum, { rating = 0 }) => sum + rating, 0) / rated.length : brand.system_rating,
    user_rating: own && {
      comment_id: own.id,
      rating: own.rating,
      content: own.text,
      create_time: new Date(own.createdAt).toISOString(),
      is_anonymous: own.anonymous,
    },
  }
}

function commentFor(viewer: User | undefined, comment: Comment): CommentItem {
  const writer = findUser(comment.userId)
  const replies = repliesTo(comment)
  const isShown = writer && !comment.anonymous
  return {
    id: comment.id,
    parent_id: comment.parentId,
    user_id: comment.anonymous && viewer?.id !== comment.userId ? undefined : comment.userId,
    author: isShown ? { id: writer.id, nickname: writer.nickname, avatar: writer.avatar } : { id: 0, nickname: '匿名用户' },
    content: comment.text,
    create_time: new Date(comment.createdAt).toISOString(),
    ip_location: isShown ? placeOf(writer) : undefined,
    is_anonymous: comment.anonymous,
    is_liked: viewer !== undefined && comment.likedBy.has(viewer.id),
    like_count: comment.likedBy.size,
    reply_count: replies.length,
    replies: replies.slice(0, 3).map(reply => commentFor(viewer, reply)),
    reply_to_user: comment.replyTo,
    rating: comment.rating,
  }
}

export const foodBrands = area()

foodBrands.get('/pet-food-brands', call => {
  const { keyword = '', ratingSort } = call.req.query()
  const found = brands
    .filter(({ name, description }) => `${name}${description}`.toLowerCase().includes(keyword.trim().toLowerCase()))
    .map(brand => recordFor(call.get('user'), brand))
  if (ratingSort === 'desc') found.sort((one, other) => (other.system_rating ?? 0) - (one.system_rating ?? 0))
  const { items, pagination } = pageOf(call, found)
  return ok<Paged<{ brands: FoodBrand[] }>>(call, { brands: items, pagination })
})

foodBrands.get('/pet-food-brands/:id', call => ok<{ brand: FoodBrand }>(call, { brand: recordFor(call.get('user'), brandOf(call)) }))

foodBrands.get('/pet-food-brands/:id/comments', call => {
  const { id } = brandOf(call)
  const listed = comments
    .filter(({ brandId, parentId }) => brandId === id && !parentId)
    .toSorted((one, other) => other.createdAt - one.createdAt)
  const { items, pagination } = pageOf(call, listed)
  return ok<CommentsAnswer>(call, { comments: items.map(comment => commentFor(call.get('user'), comment)), pagination })
})

foodBrands.post('/pet-food-brands/:id/comments', signedIn, async call => {
  const [{ id: brandId }, user, input] = [brandOf(call), caller(call), await bodyOf(call)]
  const text = textOf(input.content, { name: '内容', min: 1, max: 100 })
  const rating = input.parent_id ? undefined : numberOf(input.rating, { name: '评分', min: 1, max: 5 })
  const anonymous = input.is_anonymous === true
  // One rating for each user: a new one changes the old, which keeps its answers and likes.
  const before = comments.find(one => rating && one.rating && one.brandId === brandId && one.userId === user.id)
  if (before) {
    Object.assign(before, { text, rating, anonymous, createdAt: Date.now() })
    return ok<{ comment: CommentItem }>(call, { comment: commentFor(user, before) })
  }
  const comment: Comment = {
    id: (lastId += 1),
    brandId,
    userId: user.id,
    text,
    rating,
    anonymous,
    parentId: input.parent_id ? idOf(input.parent_id) : undefined,
    replyTo: input.reply_to_user ? textOf(input.reply_to_user, { name: '回复对象' }) : undefined,
    likedBy: new Set(),
    createdAt: Date.now(),
  }
  comments.push(comment)
  return ok<{ comment: CommentItem }>(call, { comment: commentFor(user, comment) })
})

foodBrands.get('/pet-food-brand-comments/:id/replies', call => {
  const { items, pagination } = pageOf(call, repliesTo(commentOf(call)))
  return ok<RepliesAnswer>(call, { replies: items.map(reply => commentFor(call.get('user'), reply)), pagination })
})

foodBrands.post('/pet-food-brand-comments/:id/like', signedIn, call => {
  const { likedBy } = commentOf(call)
  const { id } = caller(call)
  const isLiked = !likedBy.delete(id)
  if (isLiked) likedBy.add(id)
  return ok<{ isLiked: boolean }>(call, { isLiked })
})

foodBrands.delete('/pet-food-brand-comments/:id', signedIn, call => {
  const comment = commentOf(call)
  if (comment.userId !== caller(call).id) refuse(403, 'NOT_YOURS', '只能删除自己的评论')
  const gone = [comment, ...repliesTo(comment)]
  for (const one of gone) comments.splice(comments.indexOf(one), 1)
  return ok<{ deleted_count: number; counted_count: number }>(call, { deleted_count: gone.length, counted_count: gone.length })
})
