import type { Address } from '../../src/utils/address/book'
import type { PoiItem } from '../../src/utils/address/places'
import type { RegionOption } from '../../src/utils/address/regions'
import { area, bodyOf, caller, idOf, notFound, numberOf, ok, signedIn, textOf, type Input } from '../http'
import type { User } from '../user/users'
import { cities, districtAt, districts, placesIn, provinces } from './regions'

let lastId = 0

function sample(name: string, phone: string, district: string, poi_name: string, detail: string, is_default = 0): Address {
  const places = placesIn(districts.find(one => one.name === district)!)
  const { province, city, longitude, latitude } = places.find(place => place.name === poi_name)!
  return { id: (lastId += 1), name, phone, province, city, district, poi_name, longitude, latitude, detail, is_default }
}

const books = new Map<number, Address[]>([
  [
    1,
    [
      sample('艾米', '13800000001', '徐汇区', '香樟苑', '7号楼1202室，猫在门口会跑，请轻敲'),
      sample('艾米（公司前台代收）', '13800000001', '静安区', '梧桐大厦', '18楼', 1),
      sample('老陈', '13800000002', '西湖区', '香樟花园', '3幢2单元501'),
    ],
  ],
  [2, [sample('老陈', '13800000002', '西湖区', '香樟花园', '3幢2单元501', 1)]],
])

const bookOf = ({ id }: User) => books.get(id) ?? books.set(id, []).get(id)!

/** One address of this user. */
export const addressOf = (user: User, id: unknown): Address =>
  bookOf(user).find(address => address.id === idOf(id)) ?? notFound('地址不存在或已被删除')

function fieldsFrom(input: Input): Omit<Address, 'id'> {
  const [longitude, latitude] = [
    numberOf(input.longitude, { name: '位置', min: -180, max: 180 }),
    numberOf(input.latitude, { name: '位置', min: -90, max: 90 }),
  ]
  const { province, city, name: district } = districtAt(longitude, latitude)
  const phone = textOf(input.phone, { name: '手机号码', min: 11, max: 11 })
  return {
    name: textOf(input.name, { name: '收件人姓名', min: 1, max: 50 }),
    phone,
    province,
    city,
    district,
    longitude,
    latitude,
    poi_name: textOf(input.poi_name, { name: '所在地区', min: 1, max: 100 }),
    detail: textOf(input.address_detail, { name: '详细地址', min: 1, max: 255 }),
    is_default: Number(input.is_default) === 1 ? 1 : 0,
  }
}

/** One address is the default as long as there are any. */
function keepOneDefault(book: Address[], latest?: Address) {
  const chosen = (latest?.is_default ? latest : undefined) ?? book.find(one => one.is_default) ?? book[0]
  for (const address of book) address.is_default = address === chosen ? 1 : 0
}

export const addresses = area()

addresses.get('/address/list', signedIn, call => ok<{ addresses: Address[] }>(call, { addresses: bookOf(caller(call)) }))

addresses.post('/address/add', signedIn, async call => {
  const book = bookOf(caller(call))
  const address = { id: (lastId += 1), ...fieldsFrom(await bodyOf(call)) }
  book.push(address)
  keepOneDefault(book, address)
  return ok(call)
})

addresses.get('/address/regions/provinces', call => ok<{ provinces: RegionOption[] }>(call, { provinces }))

addresses.get('/address/regions/cities', call => {
  const found = cities.filter(({ code }) => `${code.slice(0, 2)}0000` === call.req.query('provinceCode'))
  return ok<{ cities: RegionOption[] }>(call, { cities: found.map(({ name, code }) => ({ name, code })) })
})

addresses.get('/address/regions/districts', call => {
  const found = districts.filter(({ name, code }) => name && `${code.slice(0, 4)}00` === call.req.query('cityCode'))
  return ok<{ districts: RegionOption[] }>(call, { districts: found.map(({ name, code }) => ({ name, code })) })
})

addresses.get('/address/pois/region', call => {
  const district = districts.find(({ code }) => code === call.req.query('adminCode')) ?? notFound('没有这个区县')
  const keyword = (call.req.query('keyword') ?? '').trim().toLowerCase()
  const found = placesIn(district).filter(({ kind, name, address }) => `${kind} ${name} ${address}`.toLowerCase().includes(keyword))
  const count = Math.min(50, Math.max(1, Number(call.req.query('count')) || 20))
  const from = Math.max(0, Number(call.req.query('page')) || 0) * count
  return ok<{ pois: PoiItem[] }>(call, { pois: found.slice(from, from + count) })
})

addresses.get('/address/:id', signedIn, call => ok<{ address: Address }>(call, { address: addressOf(caller(call), call.req.param('id')) }))

addresses.put('/address/:id', signedIn, async call => {
  const address = addressOf(caller(call), call.req.param('id'))
  Object.assign(address, fieldsFrom(await bodyOf(call)))
  keepOneDefault(bookOf(caller(call)), address)
  return ok(call)
})

addresses.delete('/address/:id', signedIn, call => {
  const book = bookOf(caller(call))
  book.splice(book.indexOf(addressOf(caller(call), call.req.param('id'))), 1)
  keepOneDefault(book)
  return ok(call)
})
