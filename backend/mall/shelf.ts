import type { Product, ProductSpec } from '../../src/pages/mall/product'
import type { Product as Thing } from '../drawings/products'
import { pictures } from '../pictures'

export interface StoredProduct extends Omit<Product, 'price' | 'category' | 'specs' | 'images'> {
  price: number
  images: string[]
  category: { name: string }
  specs: ProductSpec[]
  sales: number
  /** Days since it came onto the shelf. */
  age: number
}

export const categories = [
  { id: 1, name: '主粮', icon: '🍚', description: '猫粮、狗粮、兔粮' },
  { id: 2, name: '零食罐头', icon: '🐟', description: '偶尔一口，天天开心' },
  { id: 3, name: '玩具', icon: '🎾', description: '拆家之前先拆它' },
  { id: 4, name: '窝垫家具', icon: '🛏️', description: '睡着的样子最乖' },
  { id: 5, name: '清洁洗护', icon: '🧴', description: '猫砂、香波、梳子' },
  { id: 6, name: '出行牵引', icon: '🦮', description: '出门不着急' },
  { id: 7, name: '营养健康', icon: '💊', description: '驱虫、关节、肠胃' },
]

type Group = [name: string, options: [value: string, stock: number, price?: number][]]

interface Line {
  of: number
  art: [Thing, number]
  name: string
  subtitle?: string
  price: number
  was?: number
  stock?: number
  sales: number
  tags?: string[]
  specs?: Group[]
  text?: string
  detail?: string
}

/** The oldest first. */
const lines: Line[] = [
  {
    of: 1,
    art: ['food', 1],
    name: '轻体低脂成猫粮',
    subtitle: '每百克少三成热量，照样吃得香',
    price: 89,
    was: 109,
    sales: 3261,
    tags: ['低脂', '回头客最多', '无谷'],
    specs: [
      [
        '规格',
        [
          ['1.5kg', 38, 89],
          ['5kg', 16, 239],
          ['10kg', 0, 429],
        ],
      ],
      [
        '口味',
        [
          ['鸡肉', 60],
          ['三文鱼', 22],
        ],
      ],
    ],
    text: '给运动量小、需要控制体重的成年猫。高纤维带来饱足感，左旋肉碱帮助燃脂，蛋白质含量 36%。',
    detail:
      '<h3>怎么换粮</h3><p>头三天旧粮七成、新粮三成，一周内慢慢换完。</p><ul><li>5kg 的猫每天 <strong>55 克</strong></li><li>6kg 的猫每天 <strong>62 克</strong></li></ul><p>开封后请放在阴凉处，六周内吃完。</p>',
  },
  {
    of: 1,
    art: ['food', 6],
    name: '全价成犬粮 牛肉糙米',
    subtitle: '中大型犬的日常口粮',
    price: 168,
    sales: 1893,
    tags: ['高蛋白', '狗粮'],
    specs: [
      [
        '规格',
        [
          ['3kg', 44, 168],
          ['12kg', 12, 498],
        ],
      ],
    ],
    text: '牛肉、糙米和胡萝卜，颗粒大小刚好磨牙。',
  },
  {
    of: 5,
    art: ['litter', 2],
    name: '豆腐猫砂 绿茶味',
    subtitle: '可冲厕所，不沾脚',
    price: 29.9,
    was: 39.9,
    stock: 220,
    sales: 8612,
    tags: ['可冲厕所', '低尘'],
    text: '2.0 毫米细颗粒，三秒结团。每包 6 升，够一只猫用三周左右。',
  },
  {
    of: 7,
    art: ['vitamins', 1],
    name: '体内外同驱滴剂（犬用）',
    subtitle: '一月一次，滴在后颈',
    price: 79,
    was: 98,
    stock: 46,
    sales: 2104,
    tags: ['驱虫'],
    specs: [
      [
        '体重',
        [
          ['2.5–5kg', 20, 79],
          ['5–10kg', 18, 89],
          ['10–20kg', 8, 99],
        ],
      ],
    ],
    text: '防跳蚤、蜱虫和常见肠道寄生虫。用药前后两天不要洗澡。',
  },
  {
    of: 4,
    art: ['bed', 12],
    name: '老年犬记忆棉床垫',
    subtitle: '给关节放个假',
    price: 199,
    was: 259,
    sales: 356,
    tags: ['可拆洗', '防滑底'],
    specs: [
      [
        '尺寸',
        [
          ['M 70×50cm', 9, 199],
          ['L 90×65cm', 5, 269],
        ],
      ],
    ],
    text: '8 厘米厚的记忆棉，起身不费力。外罩可以整个拆下机洗。',
  },
  {
    of: 6,
    art: ['carrier', 4],
    name: '透气猫包 双肩款',
    subtitle: '医院、地铁、公园，一路看风景',
    price: 159,
    stock: 31,
    sales: 1450,
    tags: ['承重8kg'],
    specs: [
      [
        '颜色',
        [
          ['奶白', 11],
          ['雾蓝', 14],
          ['焦糖', 0],
        ],
      ],
    ],
    text: '前面和两侧都透气，顶上能伸出头来。底板可以抽出来擦。',
  },
  {
    of: 2,
    art: ['can', 1],
    name: '主食罐头 金枪鱼 85g',
    subtitle: '汤多肉实，挑食猫也点头',
    price: 9.9,
    stock: 500,
    sales: 15230,
    tags: ['主食罐'],
    specs: [
      [
        '数量',
        [
          ['1 罐', 300, 9.9],
          ['6 罐', 60, 55],
          ['24 罐', 18, 209],
        ],
      ],
    ],
  },
  {
    of: 3,
    art: ['ball', 1],
    name: '耐咬橡胶球',
    subtitle: '弹得高，滚得远',
    price: 19.9,
    stock: 140,
    sales: 2980,
    text: '天然橡胶，直径 6.5 厘米。中型犬咬不破，小型犬叼得住。',
  },
  {
    of: 4,
    art: ['tree', 2],
    name: '三层猫爬架',
    subtitle: '高处的风景归它',
    price: 269,
    was: 329,
    stock: 8,
    sales: 512,
    tags: ['剑麻柱', '稳固底座'],
    text: '高 128 厘米，三个平台、一个吊床，装好大约二十分钟。',
  },
  {
    of: 5,
    art: ['shampoo', 1],
    name: '燕麦温和香波',
    subtitle: '敏感皮肤也能洗',
    price: 58,
    stock: 77,
    sales: 1102,
    tags: ['洗护用品'],
    specs: [
      [
        '适用',
        [
          ['犬用 500ml', 40, 58],
          ['猫用 300ml', 37, 49],
        ],
      ],
    ],
  },
  {
    of: 1,
    art: ['food', 5],
    name: '提摩西草兔粮',
    subtitle: '每天一把，牙齿不长歪',
    price: 45,
    stock: 52,
    sales: 640,
    tags: ['高纤维'],
    text: '第二茬提摩西草压制，不加糖。成年兔每公斤体重每天 25 克。',
  },
  {
    of: 6,
    art: ['leash', 2],
    name: '反光牵引绳',
    subtitle: '夜里三百米外看得见',
    price: 39,
    stock: 96,
    sales: 2204,
    specs: [
      [
        '长度',
        [
          ['1.5m', 40, 39],
          ['3m', 56, 49],
        ],
      ],
      [
        '颜色',
        [
          ['橙', 50],
          ['蓝', 46],
        ],
      ],
    ],
  },
  { of: 4, art: ['bowl', 3], name: '慢食碗', subtitle: '十秒光盘变十分钟', price: 32, was: 45, stock: 65, sales: 1822, tags: ['防噎'] },
  {
    of: 7,
    art: ['vitamins', 2],
    name: '关节软骨素咀嚼片',
    subtitle: '上楼梯慢下来的时候',
    price: 128,
    stock: 40,
    sales: 733,
    tags: ['中老年', '营养品'],
    text: '氨基葡萄糖、软骨素和绿唇贻贝，鸡肉味，当零食吃。',
  },
  { of: 3, art: ['fish', 1], name: '猫薄荷小鱼', subtitle: '抱着踹，踹到睡着', price: 15.8, stock: 260, sales: 6402, tags: ['猫薄荷'] },
  { of: 2, art: ['bone', 2], name: '牛皮磨牙棒 10 支', subtitle: '拖鞋终于安全了', price: 26, stock: 180, sales: 3120 },
  {
    of: 5,
    art: ['brush', 1],
    name: '一键退毛针梳',
    subtitle: '换毛季的救星',
    price: 36,
    was: 49,
    stock: 88,
    sales: 4211,
    tags: ['长短毛都行', '洗护用品'],
  },
  {
    of: 6,
    art: ['shirt', 3],
    name: '防水雨披',
    subtitle: '下雨天也要上厕所',
    price: 69,
    stock: 28,
    sales: 487,
    specs: [
      [
        '尺码',
        [
          ['S', 10],
          ['M', 12],
          ['L', 6],
          ['XL', 0],
        ],
      ],
    ],
  },
  {
    of: 4,
    art: ['house', 1],
    name: '瓦楞纸猫屋',
    subtitle: '快递箱的升级版',
    price: 49,
    stock: 34,
    sales: 1290,
    text: '抓坏了也不心疼，整个能回收。',
  },
  {
    of: 6,
    art: ['collar', 4],
    name: '可刻字防丢项圈',
    subtitle: '写上名字和电话',
    price: 35,
    stock: 120,
    sales: 2633,
    specs: [
      [
        '颈围',
        [
          ['20–28cm', 50],
          ['28–38cm', 70],
        ],
      ],
    ],
  },
  { of: 3, art: ['toy', 2], name: '嗅闻垫', subtitle: '鼻子动起来，比跑步还累', price: 59, was: 79, stock: 45, sales: 921, tags: ['益智'] },
  {
    of: 1,
    art: ['food', 3],
    name: '一款名字特别长的冻干双拼无谷低敏全价幼猫粮（怀孕与哺乳期母猫也可以放心食用）',
    subtitle: '配料表比名字短：鸡肉、鸭肉、蛋、南瓜，没有别的',
    price: 1288,
    was: 1599,
    stock: 6,
    sales: 88,
    tags: ['冻干', '低敏', '幼猫', '孕猫'],
    text: '整箱 12 包，每包 1.2kg。',
  },
  { of: 2, art: ['can', 4], name: '鸡胸肉冻干 120g', subtitle: '只有鸡胸肉', price: 39.9, stock: 150, sales: 9821, tags: ['单一蛋白'] },
  {
    of: 4,
    art: ['bed', 6],
    name: '云朵圆窝',
    subtitle: '断货王，又断货了',
    price: 129,
    was: 169,
    stock: 0,
    sales: 5210,
    tags: ['已售罄'],
    text: '下一批预计两周后到。可以先收藏。',
  },
  { of: 5, art: ['litter', 5], name: '矿砂混合猫砂 10kg', subtitle: '结团硬，压得住味道', price: 49.9, stock: 70, sales: 3344 },
  {
    of: 7,
    art: ['vitamins', 5],
    name: '肠胃益生菌 30 袋',
    subtitle: '换粮、出远门、吃坏了肚子',
    price: 88,
    was: 118,
    stock: 63,
    sales: 2761,
    tags: ['拌粮吃', '营养品'],
  },
  { of: 3, art: ['ball', 5], name: '自动滚动逗猫球', subtitle: '你加班，它陪玩', price: 75, stock: 39, sales: 1506, tags: ['USB 充电'] },
  {
    of: 4,
    art: ['bowl', 6],
    name: '陶瓷高脚碗',
    subtitle: '低头少一点，吐得少一点',
    price: 42,
    stock: 58,
    sales: 1178,
    specs: [
      [
        '颜色',
        [
          ['奶油白', 30],
          ['雾粉', 28],
        ],
      ],
    ],
  },
  {
    of: 6,
    art: ['carrier', 2],
    name: '航空箱（可上飞机）',
    subtitle: '符合主要航司尺寸',
    price: 219,
    stock: 15,
    sales: 430,
    specs: [
      [
        '型号',
        [
          ['2 号 ≤8kg', 9, 219],
          ['4 号 ≤18kg', 6, 389],
        ],
      ],
    ],
  },
  {
    of: 5,
    art: ['shampoo', 4],
    name: '免洗泡沫 150ml',
    subtitle: '怕水的它，也能香香的',
    price: 45,
    was: 59,
    stock: 82,
    sales: 866,
    tags: ['洗护用品'],
  },
]

const DETAIL = '<p>下单后 48 小时内从杭州仓发出。</p><p>未拆封支持七天无理由退货，食品拆封后不退。</p>'

let lastSpec = 0

function stocked(line: Line, index: number): StoredProduct {
  const [thing, n] = line.art
  const specs = (line.specs ?? []).flatMap(([spec_name, options]) =>
    options.map(([spec_value, stock, price]) => ({ id: (lastSpec += 1), spec_name, spec_value, stock, ...(price && { price }) })),
  )
  const images = [0, 6, 12].slice(0, index % 4 === 3 ? 1 : 3).map(step => pictures.product(thing, n + step))
  return {
    id: 101 + index,
    name: line.name,
    subtitle: line.subtitle,
    price: line.price,
    original_price: line.was,
    stock: line.stock ?? specs.reduce((sum, { stock }) => sum + stock, 0),
    sales: line.sales,
    main_image: images[0]!,
    images: images.slice(1),
    tags: line.tags,
    category: { name: categories.find(({ id }) => id === line.of)!.name },
    description: line.text,
    detail: line.detail ?? DETAIL,
    specs,
    age: (lines.length - index) * 6,
  }
}

export const shelf: StoredProduct[] = lines.map(stocked)
