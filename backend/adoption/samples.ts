import type { AdoptionPlace } from '../../src/pages/adoption/post'
import '../community/people'
import type { Animal } from '../drawings/animals'
import { petTypes } from '../pet/pets'
import { pictures } from '../pictures'
import { DAY, dayBefore } from '../times'
import { findUser } from '../user/users'
import { questions } from './config'
import type { Agreement, Intention, Post } from './records'
import { completeAdoption, favorites, followups, intentions, newId, posts, sign, startAgreement } from './store'

const [AMY, CHEN, KIKI, DOUDOU, NING, MAY] = [1, 2, 5, 8, 10, 123]

const CITIES: Record<string, [province: string, latitude: number, longitude: number, districts: string[]]> = {
  上海: ['上海市', 31.22, 121.45, ['徐汇区', '静安区', '长宁区', '杨浦区', '浦东新区']],
  东莞: ['广东省', 23.02, 113.75, ['南城街道']],
  杭州: ['浙江省', 30.27, 120.16, ['西湖区', '拱墅区']],
  苏州: ['江苏省', 31.3, 120.62, ['姑苏区']],
  南京: ['江苏省', 32.06, 118.79, ['玄武区']],
  北京: ['北京市', 39.91, 116.4, ['朝阳区']],
  成都: ['四川省', 30.66, 104.06, ['锦江区']],
  广州: ['广东省', 23.13, 113.27, ['越秀区']],
  厦门: ['福建省', 24.48, 118.09, ['思明区']],
  重庆: ['重庆市', 29.56, 106.55, ['渝中区']],
  深圳: ['广东省', 22.54, 114.06, ['南山区']],
  武汉: ['湖北省', 30.59, 114.3, ['武昌区']],
  合肥: ['安徽省', 31.82, 117.23, ['蜀山区']],
  大理: ['云南省', 25.6, 100.27, ['大理市']],
}

function placeIn(name: string, n = 0): AdoptionPlace {
  const [province, latitude, longitude, districts] = CITIES[name] ?? CITIES.上海!
  return {
    country: '中国',
    province,
    city: `${name}市`,
    district: districts[n % districts.length],
    latitude: latitude + ((n * 7) % 9) / 100,
    longitude: longitude + ((n * 5) % 11) / 100,
  }
}

const AMYS_PLACE: AdoptionPlace = { ...placeIn('上海'), location_name: '永嘉路', latitude: 31.2126, longitude: 121.4511 }

const ago = (days: number) => Date.now() - days * DAY

interface Animals extends Partial<Omit<Post, 'typeId' | 'breedId' | 'birthDate' | 'createdAt' | 'photos' | 'place'>> {
  name: string
  giverId: number
  days: number
  breed: string
  animal: Animal
  /** Since when it lives. */
  months?: number
  photos?: number[]
}

function addPost({ days, breed, animal, months, photos = [1], ...more }: Animals): Post {
  const type = petTypes.find(({ breeds }) => breeds.some(({ name }) => name === breed))
  const id = newId()
  const post: Post = {
    id,
    remark: '',
    gender: '',
    verifiedOnly: false,
    status: 'active',
    views: 20 + ((id * 31) % 180),
    ...more,
    typeId: type?.id,
    breedId: type?.breeds.find(({ name }) => name === breed)?.id,
    birthDate: months ? dayBefore(months * 31) : '',
    createdAt: ago(days),
    photos: photos.map(n => pictures.scene(animal, n)),
    place: more.giverId === AMY ? AMYS_PLACE : placeIn(findUser(more.giverId)?.city ?? '', id),
  }
  posts.push(post)
  return post
}

const ANSWERS = [
  ['自己的房子', '正在养', ['家人', '上门喂养'], '等这样一只小家伙很久了，家里的一切都准备好了。', '窗户全部装了金刚网，猫爬架在阳台。'],
  ['和家人同住', '以前养过', ['家人'], '看照片第一眼就喜欢。', ''],
  ['租房，房东同意养宠', '第一次养', ['朋友', '宠物寄养'], '想有个伴，也想给它一个家。', '平时在家办公，白天都有人。'],
]

function apply(post: Post, applicantId: number, days: number, intro: string, more: Partial<Intention> = {}): Intention {
  const values = ANSWERS[applicantId % ANSWERS.length]!
  const intention: Intention = {
    id: newId(),
    postId: post.id,
    applicantId,
    answers: questions.map(({ id, question_text: question, question_type: type }, index) => ({
      question_id: id,
      question,
      type,
      value: values[index],
    })),
    intro,
    place: placeIn(findUser(applicantId)?.city ?? '', applicantId),
    status: 'pending',
    createdAt: ago(days),
    ...more,
  }
  intentions.push(intention)
  return intention
}

function signBoth(agreement: Agreement, days: number) {
  for (const signer of agreement.signers) sign(agreement, signer, ago(days))
}

// What 艾米 gives away: last year's litter from the stairwell, and this year's late comer.
const guihua = addPost({
  name: '桂花',
  giverId: AMY,
  days: 6,
  breed: '橘猫',
  animal: 'cat',
  months: 3,
  photos: [5, 8, 2],
  gender: 'female',
  sterilized: false,
  remark:
    '楼道里捡到的小橘猫，三个月大，已经驱虫，打了第一针疫苗。\n胃口很好，会用猫砂，一摸就打呼噜。家里已经有两只猫一只狗，实在住不下了，想给她找个能陪她长大的家。',
})
apply(guihua, NING, 4, '功课做了三个月，猫砂盆都买好了，就差一只猫。', { readAt: ago(3) })
apply(guihua, KIKI, 2, '')
apply(guihua, DOUDOU, 1, '家里有一只八岁的田园犬，脾气特别好，喜欢小猫。')

const xuegao = addPost({
  name: '雪糕',
  giverId: AMY,
  days: 210,
  breed: '中华田园猫',
  animal: 'white-cat',
  months: 10,
  photos: [3, 6],
  gender: 'male',
  sterilized: true,
  verifiedOnly: true,
  remark: '楼道那窝里最白的一只，胆子最小，心最软。',
})
const xuegaoHome = apply(xuegao, 122, 205, '医院夜班，白天都在家，正好陪它睡觉。', { status: 'accepted' })
signBoth(startAgreement(xuegaoHome, ago(202)), 200)

const kali = addPost({
  name: '咖喱',
  giverId: AMY,
  days: 40,
  breed: '狸花猫',
  animal: 'grey-cat',
  months: 10,
  photos: [4, 7],
  gender: 'male',
  sterilized: true,
  status: 'paused',
  remark: '精力旺盛的狸花弟弟，最近有点感冒，养好了再找家。',
})
const kaliLate = apply(kali, 109, 30, '写代码的时候可以让它睡键盘旁边。', { status: 'accepted' })
startAgreement(kaliLate, ago(20))
apply(kali, KIKI, 33, '我只要刚断奶的。', { status: 'rejected' })

const yuebing = addPost({
  name: '月饼',
  giverId: AMY,
  days: 190,
  breed: '橘猫',
  animal: 'cat',
  months: 10,
  photos: [11],
  gender: 'male',
  remark: '楼道那窝的老大，圆得像月饼。',
})
completeAdoption(apply(yuebing, CHEN, 185, '面包缺个伴，我缺个借口。', { status: 'accepted' }))
yuebing.deletedAt = ago(90)

const mantou = addPost({
  name: '馒头',
  giverId: AMY,
  days: 12,
  breed: '中华田园犬',
  animal: 'white-dog',
  months: 14,
  photos: [9, 1],
  gender: 'male',
  sterilized: true,
  remark: '公园里跟着豆包跑回来的流浪狗，找了两周没有找到主人。会坐下，会握手，不拆家。',
})
startAgreement(apply(mantou, 113, 8, '栗子和它在公园见过面，玩得很好。', { status: 'accepted' }), ago(1))
apply(mantou, 115, 7, '想给它一个院子。')

// What 艾米 asked for: 小灰 came a year ago, 老白 could come.
const xiaohui = addPost({
  name: '小灰',
  giverId: MAY,
  days: 380,
  breed: '英短',
  animal: 'grey-cat',
  months: 25,
  photos: [5, 2],
  gender: 'male',
  sterilized: true,
  remark: '被留在搬空的出租屋里的小灰猫，安静，亲人，怕打雷。',
})
const xiaohuiHome = apply(xiaohui, AMY, 374, '家里有一只慢性子的橘猫，应该合得来。', { status: 'accepted' })
signBoth(startAgreement(xiaohuiHome, ago(369)), 367)

const laobai = addPost({
  name: '老白',
  giverId: MAY,
  days: 25,
  breed: '中华田园犬',
  animal: 'white-dog',
  months: 122,
  photos: [12, 3],
  gender: 'male',
  sterilized: true,
  verifiedOnly: true,
  remark: '十岁了，牙口一般，脾气一流。主人去世后在站里住了半年，想找个有太阳的地方养老。',
})
const laobaiAgreement = startAgreement(
  apply(laobai, AMY, 18, '阳台朝南，豆包也到了喜欢安静的年纪。', { status: 'accepted', readAt: ago(17) }),
  ago(2),
)
sign(laobaiAgreement, laobaiAgreement.signers[0], ago(2))

const guagua = addPost({
  name: '瓜瓜',
  giverId: 110,
  days: 9,
  breed: '仓鼠',
  animal: 'hamster',
  months: 4,
  photos: [14],
  remark: '瓜子的孩子，爱跑轮，夜里有点吵。',
})
apply(guagua, AMY, 5, '替楼下的小朋友问的，笼子已经准备好了。', { status: 'accepted' })
const heidou = addPost({
  name: '黑豆',
  giverId: 106,
  days: 3,
  breed: '中华田园猫',
  animal: 'black-cat',
  months: 5,
  photos: [16, 4],
  gender: 'female',
  remark: '煤球的女儿，店里客人都认识她。希望新家不嫌她黑。',
})
apply(heidou, AMY, 1, '拍照技术很好，黑猫也能拍清楚。')
const dingding = addPost({
  name: '丁丁',
  giverId: 104,
  days: 420,
  breed: '泰迪',
  animal: 'poodle',
  months: 40,
  status: 'paused',
  remark: '活泼，需要每天出门两次。',
})
apply(dingding, AMY, 410, '', { status: 'rejected' })

followups.push(
  {
    id: newId(),
    intentionId: xiaohuiHome.id,
    title: '到家一个月',
    description: '想知道它和奶茶处得怎么样，还怕打雷吗？',
    dueAt: ago(337),
    status: 'completed',
    answer: {
      content: '头三天躲在沙发底下，第四天自己出来吃饭了。现在和奶茶分着睡一张猫窝，打雷的时候钻我被子。',
      images: [pictures.scene('grey-cat', 5), pictures.scene('grey-cat', 2)],
      at: ago(338),
    },
  },
  {
    id: newId(),
    intentionId: xiaohuiHome.id,
    title: '到家一周年',
    description: '一年啦！方便的话发两张近照，再说说体重和体检情况。',
    dueAt: ago(-4),
    status: 'pending',
  },
  {
    id: newId(),
    intentionId: xuegaoHome.id,
    title: '绝育后回访',
    description: '伤口恢复得怎么样？',
    dueAt: ago(120),
    status: 'completed',
    answer: { content: '恢复得很好，第二天就跳上冰箱了。', images: [pictures.scene('white-cat', 6)], at: ago(122) },
  },
  {
    id: newId(),
    intentionId: xuegaoHome.id,
    title: '换季近况',
    description: '天冷了，看看它的毛长得够不够厚。',
    dueAt: ago(3),
    status: 'pending',
  },
  { id: newId(), intentionId: xuegaoHome.id, title: '临时回访', description: '', dueAt: ago(60), status: 'cancelled' },
)

type Row = [
  giverId: number,
  name: string,
  animal: Animal,
  breed: string,
  months: number,
  gender: Post['gender'],
  remark: string,
  more?: object,
]
const OTHERS: Row[] = [
  [MAY, '豆花', 'dog', '中华田园犬', 6, 'female', '站里新来的小黄狗，耳朵一只立一只折。', { verifiedOnly: true }],
  [102, '年年', 'grey-cat', '英短', 8, 'female', '年糕的妹妹，过敏没办法，忍痛送养。', { sterilized: true }],
  [105, '汤圆', 'rabbit', '垂耳兔', 5, 'male', '糯米的孩子，已经学会定点上厕所。'],
  [107, '小米粒', 'budgie', '虎皮鹦鹉', 7, '', '会说“你好呀”，也会学闹钟。'],
  [103, '来福二世', 'white-dog', '萨摩耶', 20, 'male', '掉毛量和爱你的程度成正比。', { sterilized: true, verifiedOnly: true }],
  [108, '云朵', 'white-cat', '布偶', 14, 'female', '出国工作，想给云朵找个安稳的家。', { verifiedOnly: true, sterilized: true }],
  [112, '土豆', 'dog', '中华田园犬', 4, 'male', '山里的狗，跑得快，吃得多。'],
  [CHEN, '法棍', 'corgi', '柯基', 30, 'male', '朋友托我找家，腿短，心大。', { sterilized: true }],
  [118, '慢慢', 'turtle', '乌龟', 60, '', '五岁，吃菜叶，不吵不闹。'],
  [119, '栗子球', 'hedgehog', '刺猬', 9, '', '白天睡觉，晚上散步。'],
  [MAY, '二花', 'cat', '橘猫', 18, 'female', '断了一截尾巴，不影响撒娇。', { sterilized: true }],
  [124, '灰灰', 'chinchilla', '龙猫', 16, 'male', '需要空调房，家里要凉快。'],
  [122, '小夜', 'black-cat', '中华田园猫', 7, 'female', '值班的女儿，眼睛像两颗星星。', { sterilized: false }],
  [6, '一只名字也特别特别长的小兔子短短二号', 'brown-rabbit', '侏儒兔', 6, 'female', '名字长，耳朵短。'],
  [114, '冰棍', 'white-dog', '哈士奇', 11, 'male', '零下二十度也要出门的狗。'],
  [117, '十四', 'white-cat', '中华田园猫', 3, 'male', '十三捡回来的。'],
  [MAY, '阿福', 'grey-dog', '边境牧羊犬', 50, 'male', '聪明，需要有时间陪它动脑子的人。', { sterilized: true, verifiedOnly: true }],
  [101, '芬达', 'cat', '橘猫', 5, 'male', '汽水的弟弟，橙色的快乐。'],
]
OTHERS.forEach(([giverId, name, animal, breed, months, gender, remark, more], index) => {
  addPost({ giverId, name, animal, breed, months, gender, remark, days: 0.3 + index * 1.7, photos: [index + 1, index + 6], ...more })
})

favorites.set(AMY, new Set([laobai.id, heidou.id, posts.at(-7)!.id]))
favorites.set(NING, new Set([guihua.id]))
favorites.set(CHEN, new Set([guihua.id]))
