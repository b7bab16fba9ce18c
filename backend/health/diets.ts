import type { DietBrandOption, DietCategoryOption, DietHomemadeItem, DietList, DietRecord } from '../../src/pages/weight/diet/diets'
import { area, bodyOf, idOf, momentOf, notFound, numberOf, ok, oneOf, recordPageOf, refuse, signedIn, textOf, type Input } from '../http'
import { petOf, type Pet } from '../pet/pets'
import { daysAgo, today, wallClock } from '../times'
import { newId, petNamed } from './owners'

interface Diet extends Omit<DietRecord, 'categoryLabel'> {
  petId: number
  category: string
}

const categories: DietCategoryOption[] = [
  { value: 'staple', label: '主粮', hasBrand: true, defaultUnit: 'g', brandCategory: 'staple' },
  { value: 'homemade', label: '自制', hasBrand: false, defaultUnit: '' },
  { value: 'water', label: '饮水', hasBrand: false, defaultUnit: 'ml' },
  { value: 'snack', label: '零食', hasBrand: true, defaultUnit: 'g', brandCategory: 'snack' },
  { value: 'supplement', label: '营养品', hasBrand: true, defaultUnit: '粒', brandCategory: 'supplement' },
  { value: 'fruit', label: '果蔬', hasBrand: false, defaultUnit: 'g' },
]

const BRANDS: Record<string, string[]> = {
  staple: ['轻食日记 低脂猫粮', '轻食日记 室内猫粮', '麦野 全犬种鸡肉粮', '麦野 小型犬粮', '小岛厨房 三文鱼猫粮', '山兔 提摩西草粮'],
  snack: ['小岛厨房 冻干鸡肉', '小岛厨房 金枪鱼条', '麦野 磨牙棒', '慢慢嚼 鸭胸肉干'],
  supplement: ['安肠 益生菌', '亮毛 鱼油', '小步 关节片'],
}
const brands: Record<string, DietBrandOption[]> = Object.fromEntries(
  Object.entries(BRANDS).map(([category, names], group) => [
    category,
    names.map((name, index) => ({ id: (group + 1) * 100 + index, name })),
  ]),
)
const findBrand = (id: number) =>
  Object.values(brands)
    .flat()
    .find(brand => brand.id === id)

const sample = (pet: Pet, category: string, recordedAt: string, more: Partial<Diet> = {}): Diet => ({
  id: newId(),
  petId: pet.id,
  category,
  recordedAt,
  ...more,
})
const of = (name: string) => ({ brand: { name } })

const [milkTea, grey, bean] = ['奶茶', '小灰', '豆包'].map(petNamed) as [Pet, Pet, Pet]
const lowFat = of('轻食日记 低脂猫粮')
const CHICKEN: DietHomemadeItem[] = [
  { name: '鸡胸肉', amount: 60, unit: 'g', note: '水煮，撕碎' },
  { name: '南瓜', amount: 15, unit: 'g', note: '蒸软' },
  { name: '蛋黄', amount: 0.5, unit: '个', note: '' },
]
const diets: Diet[] = [
  ...Array.from({ length: 24 }, (_, day) => [
    sample(milkTea, 'staple', daysAgo(day + 1, '07:30'), {
      ...lowFat,
      amount: 28,
      unit: 'g',
      note: day === 3 ? '吃完坐在碗边等加餐，没有。' : '',
    }),
    sample(milkTea, 'water', daysAgo(day + 1, '21:00'), { amount: 150 + ((day * 37) % 60), unit: 'ml' }),
  ]).flat(),
  sample(milkTea, 'water', daysAgo(0, '00:30'), { amount: 60, unit: 'ml', note: '半夜起来喝的，听见了。' }),
  sample(milkTea, 'homemade', daysAgo(2, '18:20'), { items: CHICKEN, note: '周末加餐，比粮受欢迎。' }),
  sample(milkTea, 'homemade', daysAgo(9, '18:10'), { items: CHICKEN }),
  sample(milkTea, 'snack', daysAgo(5, '15:00'), { ...of('小岛厨房 冻干鸡肉'), amount: 3, unit: 'g', note: '老陈喂的，说只有一粒。' }),
  sample(grey, 'staple', daysAgo(1, '07:35'), { ...of('轻食日记 室内猫粮'), amount: 45, unit: 'g' }),
  sample(bean, 'staple', daysAgo(1, '07:40'), { ...of('麦野 全犬种鸡肉粮'), amount: 110, unit: 'g' }),
  sample(bean, 'supplement', daysAgo(1, '07:45'), { ...of('小步 关节片'), amount: 1, unit: '粒' }),
  sample(bean, 'fruit', daysAgo(3, '16:00'), { amount: 30, unit: 'g', note: '苹果，去了核。' }),
]

const dietsOf = (pet: Pet, category = '') =>
  diets
    .filter(diet => diet.petId === pet.id && (!category || diet.category === category))
    .toSorted((one, other) => momentOf(other.recordedAt, '时间') - momentOf(one.recordedAt, '时间') || other.id - one.id)

const recordOf = ({ category, ...record }: Diet): DietRecord => ({
  ...record,
  categoryLabel: categories.find(({ value }) => value === category)?.label ?? '其他',
})

function waterToday(pet: Pet): number | undefined {
  const drunk = dietsOf(pet, 'water')
  if (!drunk.length) return undefined
  const sum = drunk.filter(({ recordedAt }) => recordedAt.startsWith(today())).reduce((total, { amount = 0 }) => total + amount, 0)
  return Math.round(sum * 100) / 100
}

function itemOf(value: unknown): DietHomemadeItem {
  const { name, amount, unit, note } = value as Input
  return {
    name: textOf(name, { name: '食材', min: 1, max: 40 }),
    amount: amount === null || amount === undefined ? undefined : numberOf(amount, { name: '用量', max: 999_999 }),
    unit: textOf(unit, { name: '单位', max: 10 }),
    note: textOf(note, { name: '备注', max: 50 }),
  }
}

export const dietRecords = area()

dietRecords.get('/pets/diets/options', call => ok<{ categories: DietCategoryOption[] }>(call, { categories }))
dietRecords.get('/pets/diets/brands', call => ok<DietBrandOption[]>(call, brands[call.req.query('category') ?? ''] ?? []))

dietRecords.get('/pets/:id/diets', signedIn, call => {
  const pet = petOf(call)
  const { items, pagination } = recordPageOf(call, dietsOf(pet, call.req.query('category')))
  const [latest, ...older] = dietsOf(pet)
  const summary = { latestRecordedAt: latest?.recordedAt, totalRecords: latest ? older.length + 1 : 0, todayWaterAmount: waterToday(pet) }
  return ok<DietList>(call, { records: items.map(recordOf), pagination, summary })
})

dietRecords.post('/pets/:id/diets', signedIn, async call => {
  const pet = petOf(call)
  const body = await bodyOf(call)
  const category = oneOf(
    body.category,
    categories.map(({ value }) => value),
    '类别',
  )
  const brand = body.brand_id === undefined ? textOf(body.brand_name, { name: '品牌' }) : findBrand(idOf(body.brand_id))?.name
  if (categories.some(({ value, hasBrand }) => value === category && hasBrand) && !brand) refuse(400, 'INVALID_INPUT', '请选择品牌')
  diets.push({
    id: newId(),
    petId: pet.id,
    category,
    recordedAt: wallClock(momentOf(body.recorded_at, '记录时间')),
    brand: brand ? { name: brand } : undefined,
    items: Array.isArray(body.items) ? body.items.slice(0, 10).map(itemOf) : undefined,
    amount: body.amount === undefined ? undefined : numberOf(body.amount, { name: '用量' }),
    unit: textOf(body.unit, { name: '单位', max: 10 }),
    note: textOf(body.note, { name: '备注', max: 120 }),
  })
  return ok(call)
})

dietRecords.delete('/pets/:id/diets/:record', signedIn, call => {
  const pet = petOf(call)
  const id = idOf(call.req.param('record'))
  const index = diets.findIndex(diet => diet.id === id && diet.petId === pet.id)
  if (index < 0) notFound('这条记录已经不在了')
  diets.splice(index, 1)
  return ok(call)
})
