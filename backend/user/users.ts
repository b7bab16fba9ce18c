import type { IpLocation } from '../../src/utils/user/ip-location'
import { pictures } from '../pictures'
import { DAY } from '../times'

export interface User {
  id: number
  nickname: string
  avatar: string
  phone: string
  password?: string
  /** Why the account is closed. */
  disabled?: string
  gender: string
  birthday: string
  intro: string
  background?: string
  city: string
  isVip: boolean
  verified: boolean
  /** They have left; what others see of them stays, without a name. */
  closed?: true
  /** Who has only just signed up; the others have been here for long. */
  joinedAt?: number
}

export const person = (id: number, nickname: string, phone: string, city: string, intro: string, more: Partial<User> = {}): User => ({
  id,
  nickname,
  avatar: pictures.person(id),
  background: id % 3 && !more.joinedAt ? pictures.place(id) : '',
  phone,
  password: 'pawlyra123',
  gender: '',
  birthday: '',
  intro,
  city,
  isVip: false,
  verified: false,
  ...more,
})

export const users: User[] = [
  person(1, '艾米', '13800000001', '上海', '两只猫一只狗，周末在公园。', { isVip: true, verified: true }),
  person(2, '老陈', '13800000002', '杭州', '柯基奶爸，负责遛弯和铲屎。'),
  person(3, '小满', '13800000003', '成都', '兔子的饭比我的还讲究。', { verified: true, joinedAt: Date.now() - 2 * DAY }),
  person(4, '林间有只猫', '13800000004', '北京', '记录一只橘猫的减肥史。', { isVip: true }),
  person(5, 'Kiki', '13800000005', '深圳', ''),
  person(6, '一位名字特别特别长的养宠人士在这里', '13800000006', '广州', '名字长，脾气好。'),
  person(7, '阿泽医生', '13800000007', '南京', '宠物医生，只科普不接诊。', { verified: true }),
  person(8, '豆豆妈', '13800000008', '武汉', '领养代替购买。'),
  person(9, '被封的人', '13800000009', '西安', '', { disabled: '多次发布广告' }),
  person(10, '准备养猫的阿宁', '13800000010', '合肥', '功课做了三个月，猫还没到家。', { verified: true }),
  person(11, '星期犬代购（加我私聊）', '13800000011', '', '全场低价，先款后货。'),
  person(12, '', '13800000012', '', ''),
]

export const findUser = (id: unknown) => users.find(user => String(user.id) === String(id))

export function addUser(phone: string): User {
  const id = Math.max(...users.map(user => user.id)) + 1
  const user = person(id, `宠友${phone.slice(-4)}`, phone, '', '', { password: undefined, avatar: '', joinedAt: Date.now() })
  users.push(user)
  return user
}

export const placeOf = ({ id, city }: User): IpLocation => ({
  country_code: 'CN',
  scope: 'domestic',
  country_name: '中国',
  city_name: city,
  level: 'city',
  // Most networks don't tell where their users are.
  ...(id === 1 && { latitude: 31.2165, longitude: 121.4365 }),
})
