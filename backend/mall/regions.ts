/** Each city with its province, its middle and its districts; Dongguan has none. */
const MAP = `
北京市 北京市 116.41 39.90 东城区 西城区 朝阳区 丰台区 石景山区 海淀区 门头沟区 房山区 通州区 顺义区 昌平区 大兴区 怀柔区 平谷区 密云区 延庆区
天津市 天津市 117.20 39.13 和平区 河东区 河西区 南开区 河北区 红桥区 东丽区 西青区 津南区 北辰区 武清区 宝坻区 滨海新区 宁河区 静海区 蓟州区
河北省 石家庄市 114.51 38.04 长安区 桥西区 新华区 井陉矿区 裕华区 藁城区 鹿泉区 栾城区
山西省 太原市 112.55 37.87 小店区 迎泽区 杏花岭区 尖草坪区 万柏林区 晋源区
内蒙古自治区 呼和浩特市 111.75 40.84 新城区 回民区 玉泉区 赛罕区
内蒙古自治区 锡林郭勒盟 116.09 43.93 锡林浩特市
辽宁省 沈阳市 123.43 41.81 和平区 沈河区 大东区 皇姑区 铁西区 苏家屯区 浑南区 沈北新区 于洪区 辽中区
吉林省 长春市 125.32 43.82 南关区 宽城区 朝阳区 二道区 绿园区 双阳区 九台区
黑龙江省 哈尔滨市 126.53 45.80 道里区 南岗区 道外区 平房区 松北区 香坊区 呼兰区 阿城区 双城区
上海市 上海市 121.47 31.23 黄浦区 徐汇区 长宁区 静安区 普陀区 虹口区 杨浦区 闵行区 宝山区 嘉定区 浦东新区 金山区 松江区 青浦区 奉贤区 崇明区
江苏省 南京市 118.80 32.06 玄武区 秦淮区 建邺区 鼓楼区 浦口区 栖霞区 雨花台区 江宁区 六合区 溧水区 高淳区
江苏省 苏州市 120.62 31.30 姑苏区 虎丘区 吴中区 相城区 吴江区
浙江省 杭州市 120.16 30.27 上城区 拱墅区 西湖区 滨江区 萧山区 余杭区 临平区 钱塘区 富阳区 临安区
浙江省 宁波市 121.55 29.87 海曙区 江北区 北仑区 镇海区 鄞州区 奉化区
安徽省 合肥市 117.23 31.82 瑶海区 庐阳区 蜀山区 包河区
福建省 福州市 119.30 26.08 鼓楼区 台江区 仓山区 马尾区 晋安区 长乐区
江西省 南昌市 115.86 28.68 东湖区 西湖区 青云谱区 青山湖区 新建区 红谷滩区
山东省 济南市 117.12 36.65 历下区 市中区 槐荫区 天桥区 历城区 长清区 章丘区 济阳区 莱芜区 钢城区
河南省 郑州市 113.62 34.75 中原区 二七区 管城回族区 金水区 上街区 惠济区
湖北省 武汉市 114.30 30.59 江岸区 江汉区 硚口区 汉阳区 武昌区 青山区 洪山区 东西湖区 汉南区 蔡甸区 江夏区 黄陂区 新洲区
湖南省 长沙市 112.94 28.23 芙蓉区 天心区 岳麓区 开福区 雨花区 望城区
广东省 广州市 113.26 23.13 荔湾区 越秀区 海珠区 天河区 白云区 黄埔区 番禺区 花都区 南沙区 从化区 增城区
广东省 深圳市 114.06 22.54 罗湖区 福田区 南山区 宝安区 龙岗区 盐田区 龙华区 坪山区 光明区
广东省 东莞市 113.75 23.02
广西壮族自治区 南宁市 108.37 22.82 兴宁区 青秀区 江南区 西乡塘区 良庆区 邕宁区 武鸣区
海南省 海口市 110.20 20.04 秀英区 龙华区 琼山区 美兰区
重庆市 重庆市 106.55 29.56 渝中区 大渡口区 江北区 沙坪坝区 九龙坡区 南岸区 北碚区 渝北区 巴南区 万州区 涪陵区 黔江区 长寿区 江津区 合川区 永川区
四川省 成都市 104.06 30.66 锦江区 青羊区 金牛区 武侯区 成华区 龙泉驿区 青白江区 新都区 温江区 双流区 郫都区 新津区
四川省 甘孜藏族自治州 101.96 30.00 康定市
贵州省 贵阳市 106.63 26.65 南明区 云岩区 花溪区 乌当区 白云区 观山湖区
云南省 昆明市 102.83 24.88 五华区 盘龙区 官渡区 西山区 东川区 呈贡区 晋宁区
西藏自治区 拉萨市 91.14 29.65 城关区 堆龙德庆区 达孜区
陕西省 西安市 108.94 34.34 新城区 碑林区 莲湖区 灞桥区 未央区 雁塔区 阎良区 临潼区 长安区 高陵区 鄠邑区
甘肃省 兰州市 103.83 36.06 城关区 七里河区 西固区 安宁区 红古区
青海省 西宁市 101.78 36.62 城东区 城中区 城西区 城北区 湟中区
宁夏回族自治区 银川市 106.23 38.49 兴庆区 西夏区 金凤区
新疆维吾尔自治区 乌鲁木齐市 87.62 43.83 天山区 沙依巴克区 新市区 水磨沟区 头屯河区 达坂城区 米东区
台湾省 台北市 121.56 25.04 中正区 大同区 中山区 松山区 大安区 万华区 信义区 士林区 北投区 内湖区 南港区 文山区
香港特别行政区 香港特别行政区 114.17 22.32 中西区 湾仔区 东区 南区 油尖旺区 深水埗区 九龙城区 黄大仙区 观塘区 葵青区 荃湾区 屯门区 元朗区 北区 大埔区 沙田区 西贡区 离岛区
澳门特别行政区 澳门特别行政区 113.54 22.20 花地玛堂区 圣安多尼堂区 大堂区 望德堂区 风顺堂区 嘉模堂区 圣方济各堂区`

/** Where the best known districts lie: whoever has a real position finds their own. */
const MIDDLES = `
上海市 黄浦区 121.484 31.231 徐汇区 121.437 31.188 长宁区 121.424 31.22 静安区 121.447 31.228 普陀区 121.396 31.249 虹口区 121.505 31.264 杨浦区 121.526 31.26 闵行区 121.382 31.113 宝山区 121.489 31.405 浦东新区 121.544 31.221 松江区 121.228 31.032 嘉定区 121.265 31.376 金山区 121.342 30.742 青浦区 121.124 31.151 奉贤区 121.474 30.918 崇明区 121.397 31.623
北京市 东城区 116.416 39.928 西城区 116.366 39.912 朝阳区 116.443 39.922 海淀区 116.298 39.959 丰台区 116.287 39.858 通州区 116.656 39.91 石景山区 116.223 39.906 门头沟区 116.102 39.94 房山区 116.143 39.749 顺义区 116.655 40.13 昌平区 116.231 40.221 大兴区 116.342 39.727 怀柔区 116.632 40.316 平谷区 117.121 40.141 密云区 116.843 40.376 延庆区 115.975 40.457
杭州市 上城区 120.169 30.242 拱墅区 120.142 30.32 西湖区 120.13 30.26 滨江区 120.212 30.208 余杭区 119.978 30.274
宁波市 海曙区 121.551 29.86 鄞州区 121.547 29.817
南京市 玄武区 118.798 32.049 鼓楼区 118.77 32.066 江宁区 118.84 31.953
苏州市 姑苏区 120.617 31.336 吴中区 120.632 31.262
合肥市 蜀山区 117.26 31.852 庐阳区 117.265 31.879
广州市 越秀区 113.267 23.129 天河区 113.361 23.125 海珠区 113.317 23.084
深圳市 福田区 114.055 22.521 南山区 113.93 22.533 宝安区 113.884 22.555
成都市 锦江区 104.083 30.657 武侯区 104.043 30.642 青羊区 104.062 30.674
甘孜藏族自治州 康定市 101.957 29.999
武汉市 江汉区 114.27 30.601 武昌区 114.316 30.554 洪山区 114.344 30.5
西安市 碑林区 108.934 34.256 雁塔区 108.949 34.222
呼和浩特市 新城区 111.666 40.858
锡林郭勒盟 锡林浩特市 116.086 43.934`

const rowsOf = (table: string) =>
  table
    .trim()
    .split('\n')
    .map(row => row.split(' '))
const rows = rowsOf(MAP) as [province: string, city: string, longitude: string, latitude: string, ...districts: string[]][]
const middles = new Map(rowsOf(MIDDLES).map(([city, ...districts]) => [city, districts]))

const two = (index: number) => String(index + 11)

export const provinces = [...new Set(rows.map(([name]) => name))].map((name, index) => ({ name, code: `${two(index)}0000` }))

export const cities = rows.map(([province, name, longitude, latitude, ...names], index) => {
  const { code } = provinces.find(one => one.name === province)!
  return { name, province, code: `${code.slice(0, 2)}${two(index)}00`, longitude: Number(longitude), latitude: Number(latitude), names }
})

interface Place {
  longitude: number
  latitude: number
}

function middleOf(city: string, district: string): Place | undefined {
  const known = middles.get(city) ?? []
  const at = known.indexOf(district)
  return at < 0 ? undefined : { longitude: Number(known[at + 1]), latitude: Number(known[at + 2]) }
}

/** Each district has room for its places; `inner` is where the known ones lie. */
const around = ({ longitude, latitude }: Place, index: number, inner: number): Place => ({
  longitude: longitude + Math.sin(index * 2.4) * (inner + Math.sqrt(index) * 0.03),
  latitude: latitude + Math.cos(index * 2.4) * (inner + Math.sqrt(index) * 0.03),
})

/** A city without districts counts as one without a name. */
export const districts = cities.flatMap(({ names, name: city, province, code, ...middle }) =>
  (names.length ? names : ['']).map((name, index) => ({
    code: name ? code.slice(0, 4) + two(index) : code,
    name,
    city,
    province,
    ...(middleOf(city, name) ?? around(middle, index, middles.has(city) ? 0.2 : 0)),
  })),
)
type District = (typeof districts)[number]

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
