/** A district with its middle: [name, longitude, latitude]. */
type Middle = readonly [name: string, longitude: number, latitude: number]

const map: Record<string, Record<string, readonly Middle[]>> = {
  上海市: {
    上海市: [
      ['黄浦区', 121.484, 31.231],
      ['徐汇区', 121.437, 31.188],
      ['长宁区', 121.424, 31.22],
      ['静安区', 121.447, 31.228],
      ['普陀区', 121.396, 31.249],
      ['虹口区', 121.505, 31.264],
      ['杨浦区', 121.526, 31.26],
      ['闵行区', 121.382, 31.113],
      ['宝山区', 121.489, 31.405],
      ['浦东新区', 121.544, 31.221],
      ['松江区', 121.228, 31.032],
    ],
  },
  北京市: {
    北京市: [
      ['东城区', 116.416, 39.928],
      ['西城区', 116.366, 39.912],
      ['朝阳区', 116.443, 39.922],
      ['海淀区', 116.298, 39.959],
      ['丰台区', 116.287, 39.858],
      ['通州区', 116.656, 39.91],
    ],
  },
  浙江省: {
    杭州市: [
      ['上城区', 120.169, 30.242],
      ['拱墅区', 120.142, 30.32],
      ['西湖区', 120.13, 30.26],
      ['滨江区', 120.212, 30.208],
      ['余杭区', 119.978, 30.274],
    ],
    宁波市: [
      ['海曙区', 121.551, 29.86],
      ['鄞州区', 121.547, 29.817],
    ],
  },
  江苏省: {
    南京市: [
      ['玄武区', 118.798, 32.049],
      ['鼓楼区', 118.77, 32.066],
      ['江宁区', 118.84, 31.953],
    ],
    苏州市: [
      ['姑苏区', 120.617, 31.336],
      ['吴中区', 120.632, 31.262],
    ],
  },
  安徽省: {
    合肥市: [
      ['蜀山区', 117.26, 31.852],
      ['庐阳区', 117.265, 31.879],
    ],
  },
  广东省: {
    广州市: [
      ['越秀区', 113.267, 23.129],
      ['天河区', 113.361, 23.125],
      ['海珠区', 113.317, 23.084],
    ],
    深圳市: [
      ['福田区', 114.055, 22.521],
      ['南山区', 113.93, 22.533],
      ['宝安区', 113.884, 22.555],
    ],
  },
  四川省: {
    成都市: [
      ['锦江区', 104.083, 30.657],
      ['武侯区', 104.043, 30.642],
      ['青羊区', 104.062, 30.674],
    ],
    甘孜藏族自治州: [['康定市', 101.957, 29.999]],
  },
  湖北省: {
    武汉市: [
      ['江汉区', 114.27, 30.601],
      ['武昌区', 114.316, 30.554],
      ['洪山区', 114.344, 30.5],
    ],
  },
  陕西省: {
    西安市: [
      ['碑林区', 108.934, 34.256],
      ['雁塔区', 108.949, 34.222],
    ],
  },
  内蒙古自治区: {
    呼和浩特市: [['新城区', 111.666, 40.858]],
    锡林郭勒盟: [['锡林浩特市', 116.086, 43.934]],
  },
}

interface District {
  code: string
  name: string
  city: string
  province: string
  longitude: number
  latitude: number
}

const two = (index: number) => String(index + 11)

export const provinces = Object.keys(map).map((name, index) => ({ name, code: `${two(index)}0000` }))

export const cities = provinces.flatMap(province =>
  Object.keys(map[province.name]!).map((name, index) => ({ name, code: `${province.code.slice(0, 2)}${two(index)}00`, province })),
)

export const districts: District[] = cities.flatMap(city =>
  map[city.province.name]![city.name]!.map(([name, longitude, latitude], index) => ({
    code: city.code.slice(0, 4) + two(index),
    name,
    city: city.name,
    province: city.province.name,
    longitude,
    latitude,
  })),
)

const NAMES = '梧桐 桂花 锦绣 枫林 春江 云栖 康桥 翠竹 和平 海棠 银杏 望湖 向阳 天目 凤栖 明月 香樟 四季'.split(' ')
const KINDS = [
  ['小区', '苑'],
  ['小区', '花园'],
  ['小区', '新村'],
  ['楼宇', '大厦'],
  ['公园', '公园'],
  ['宠物医院', '宠物医院'],
] as const

/** The places of a district: always the same ones, spread around its middle. */
export function placesIn({ code, name: district, city, province, longitude, latitude }: District) {
  const start = Number(code) % NAMES.length
  return KINDS.flatMap(([kind, ending], row) =>
    NAMES.map((_, index) => {
      const name = NAMES[(start + index * 5) % NAMES.length]!
      const [east, north] = [Math.sin(index * 7 + row) * 0.009, Math.cos(index * 5 + row) * 0.007]
      return {
        id: `${code}${row}${String(index).padStart(2, '0')}`,
        kind,
        name: `${name}${ending}`,
        address: `${NAMES[(start + index) % NAMES.length]}路${((row * 37 + index * 58) % 900) + 12}号`,
        province,
        city,
        district,
        longitude: Number((longitude + east).toFixed(6)),
        latitude: Number((latitude + north).toFixed(6)),
        distance: Math.round(Math.hypot(east * 95_000, north * 111_000)),
      }
    }),
  )
}

/** The district whose middle is nearest. */
export const districtAt = (longitude: number, latitude: number) =>
  districts.reduce((nearest, one) => (far(one, longitude, latitude) < far(nearest, longitude, latitude) ? one : nearest))

const far = (one: District, longitude: number, latitude: number) => Math.hypot(one.longitude - longitude, one.latitude - latitude)
