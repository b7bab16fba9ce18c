import type { PostAuthor, PostPetSummary } from '../../src/utils/community/post'
import type { Animal } from '../drawings/animals'
import { pictures } from '../pictures'
import { hasBlocked, isFollowing } from '../user/circles'
import { person, placeOf, users, type User } from '../user/users'

type Kind = '狗狗' | '猫猫' | '兔兔' | '鸟' | '其它'
type PetRow = readonly [name: string, animal: Animal, type: Kind, breed: string]

export interface CommunityPet extends PostPetSummary {
  name: string
  animal: Animal
  owner: number
}

/** Who writes in the community besides the sample users that a person signs in as. */
const WRITERS: readonly (readonly [id: number, nickname: string, city: string, intro: string, more?: { isVip?: true; verified?: true }])[] =
  [
    [101, '橘子汽水', '成都', '猫在哪，家在哪。'],
    [102, '今天也没睡醒', '上海', '和年糕比谁更能睡。', { isVip: true }],
    [103, '大福的铲屎官', '北京', '萨摩耶掉毛观察员。', { verified: true }],
    [104, '周周', '广州', '可乐是狗，不是饮料。'],
    [105, '沈一诺', '苏州', '兔子、茶、下雨天。'],
    [106, '老街修表的', '厦门', '店里有只黑猫，随便摸。'],
    [107, '鹦鹉学舌', '昆明', '它会的词比我会的英语多。'],
    [108, 'Momo酱', '杭州', '给棉花拍照是我的正经事。', { isVip: true }],
    [109, '边牧教我写代码', '深圳', '白天写 bug，晚上遛 Debug。'],
    [110, '一只不想上班的仓鼠', '重庆', '囤粮，睡觉，跑轮。'],
    [111, '海边的阿婆', '青岛', '来福陪我看海，十二年了。'],
    [112, '山里人老杨', '大理', '三条狗，两亩地。'],
    [113, '栗子炒年糕', '南京', '柯基腿短，但是爱跑。'],
    [114, '北极星', '哈尔滨', '零下二十度也要出门的人。'],
    [115, '麦田', '郑州', ''],
    [116, '小鱼干批发商', '大连', '海带和虾米的私人厨师。', { isVip: true }],
    [117, '十三的妈', '长沙', '十三不是第十三只猫。'],
    [118, '龟速前进', '佛山', '养龟七年，学会了慢。'],
    [119, '刺猬先生', '西安', '扎手，但可爱。'],
    [120, '陶然', '天津', '一缸水，几尾鱼。'],
    [121, 'Leo在路上', '拉萨', '开车带狗走了四万公里。', { isVip: true }],
    [122, '夜班护士小唐', '武汉', '下班有猫等门。', { verified: true }],
    [123, '救助站的阿May', '东莞', '每一只都值得一个家。', { verified: true }],
    [124, '会飞的团子', '福州', '龙猫不是老鼠，谢谢。'],
  ]

users.push(...WRITERS.map(([id, nickname, city, intro, more]) => person(id, nickname, `13900000${id}`, city, intro, more)))

const PETS: Record<number, PetRow[]> = {
  1: [
    ['奶茶', 'cat', '猫猫', '橘猫'],
    ['小灰', 'grey-cat', '猫猫', '英短'],
    ['豆包', 'corgi', '狗狗', '柯基'],
  ],
  2: [['面包', 'corgi', '狗狗', '柯基']],
  3: [['团团', 'rabbit', '兔兔', '垂耳兔']],
  4: [['胖橘', 'cat', '猫猫', '橘猫']],
  5: [['Lucky', 'poodle', '狗狗', '泰迪']],
  6: [['短短', 'brown-rabbit', '兔兔', '侏儒兔']],
  7: [['听诊器', 'white-cat', '猫猫', '中华田园猫']],
  8: [['豆豆', 'dog', '狗狗', '中华田园犬']],
  101: [['汽水', 'cat', '猫猫', '橘猫']],
  102: [['年糕', 'grey-cat', '猫猫', '英短']],
  103: [['大福', 'white-dog', '狗狗', '萨摩耶']],
  104: [['可乐', 'poodle', '狗狗', '泰迪']],
  105: [['糯米', 'rabbit', '兔兔', '垂耳兔']],
  106: [['煤球', 'black-cat', '猫猫', '中华田园猫']],
  107: [['豆芽', 'budgie', '鸟', '虎皮鹦鹉']],
  108: [['棉花', 'white-cat', '猫猫', '布偶']],
  109: [['Debug', 'grey-dog', '狗狗', '边境牧羊犬']],
  110: [['瓜子', 'hamster', '其它', '仓鼠']],
  111: [['来福', 'dog', '狗狗', '中华田园犬']],
  112: [['阿黄', 'dog', '狗狗', '中华田园犬']],
  113: [['栗子', 'corgi', '狗狗', '柯基']],
  114: [['雪球', 'white-dog', '狗狗', '萨摩耶']],
  115: [['麦子', 'brown-rabbit', '兔兔', '狮子兔']],
  116: [
    ['海带', 'grey-cat', '猫猫', '美短'],
    ['虾米', 'cat', '猫猫', '橘猫'],
  ],
  117: [['十三', 'white-cat', '猫猫', '中华田园猫']],
  118: [['急急', 'turtle', '其它', '乌龟']],
  119: [['针针', 'hedgehog', '其它', '刺猬']],
  120: [['小红', 'goldfish', '其它', '其它']],
  121: [['行李', 'dog', '狗狗', '拉布拉多']],
  122: [['值班', 'black-cat', '猫猫', '中华田园猫']],
  123: [['二毛', 'grey-dog', '狗狗', '中华田园犬']],
  124: [['团子', 'chinchilla', '其它', '龙猫']],
}

export const communityPets: CommunityPet[] = Object.entries(PETS).flatMap(([owner, rows]) =>
  rows.map(([name, animal, type, breed], index) => {
    const id = 1000 + Number(owner) * 5 + index
    return { id, name, avatar: pictures.pet(animal, id), type, breed, animal, owner: Number(owner) }
  }),
)

export const authorFor = (viewer: User | undefined, user: User): PostAuthor => ({
  id: user.id,
  nickname: user.nickname,
  avatar: user.avatar,
  is_vip: user.isVip,
  is_followed: isFollowing(viewer, user),
  is_blocked: hasBlocked(viewer, user),
  ip_location: placeOf(user),
})
