import type { WeightList, WeightRange, WeightRecord, WeightSummary } from '../../src/pages/weight/history/records'
import { area, bodyOf, caller, idOf, momentOf, notFound, numberOf, ok, recordPageOf, refuse, signedIn, textOf } from '../http'
import { petOf, unitOf, type Pet } from '../pet/pets'
import { did } from '../user/deeds'
import { DAY, daysAgo, wallClock } from '../times'
import { newId, petNamed } from './owners'

/** Times come without a zone: by its own clock a phone further east is ahead. */
const AHEAD = DAY

interface Weight extends WeightRecord {
  petId: number
}

/** A cat's way up, month by month, and its way down since the low-fat food, week by week. The holidays were no help. */
const GROWING = [
  4.4, 4.5, 4.7, 4.8, 4.8, 4.9, 5, 5.1, 5.1, 5.2, 5.3, 5.3, 5.4, 5.5, 5.5, 5.6, 5.7, 5.8, 5.8, 5.9, 6, 6, 6.1, 6.2, 6.2, 6.3, 6.35, 6.4,
]
const SLIMMING = [
  6.4, 6.38, 6.36, 6.32, 6.3, 6.27, 6.25, 6.2, 6.18, 6.15, 6.12, 6.1, 6.08, 6.04, 6, 5.97, 5.94, 6.02, 6.1, 6.08, 6.03, 5.99, 5.96, 5.94,
  5.9, 5.85,
]
const NOTES: Record<number, string> = {
  6.4: '医生说该减肥了。它不同意。',
  6.25: '换了低脂粮，第一周闻了闻就走。',
  6.1: '过节，亲戚们都说它瘦了，然后都喂了它。',
  5.97: '自己跳上了冰箱。',
  5.85: '离 5.4 还有半斤，加油。',
}

const sample = (pet: Pet, days: number, weight: number, note = '', time = '08:10'): Weight => ({
  id: newId(),
  petId: pet.id,
  weight,
  unit: pet.unit,
  recordedAt: daysAgo(days, time),
  note,
})

const [milkTea, grey, bean, bread] = ['奶茶', '小灰', '豆包', '面包'].map(petNamed) as [Pet, Pet, Pet, Pet]
const weights: Weight[] = [
  ...GROWING.map((weight, month) => sample(milkTea, 180 + (GROWING.length - month) * 30, weight)),
  ...SLIMMING.map((weight, week) => sample(milkTea, 1 + (SLIMMING.length - 1 - week) * 7, weight, NOTES[weight])),
  sample(grey, 12, 5.05, '从救助站回来那天才 3.1。', '20:30'),
  ...[12.1, 12.2, 12.3, 12.3, 12.5, 12.4].map((weight, month) => sample(bean, 6 + (5 - month) * 28, weight, '', '19:40')),
  ...[12.9, 12.7, 12.4].map((weight, month) => sample(bread, 9 + (2 - month) * 30, weight, '', '07:20')),
]

const weightsOf = (pet: Pet) =>
  weights
    .filter(({ petId }) => petId === pet.id)
    .toSorted((one, other) => momentOf(other.recordedAt, '时间') - momentOf(one.recordedAt, '时间') || other.id - one.id)

function summaryOf(pet: Pet): WeightSummary {
  const [latest, previous, ...older] = weightsOf(pet)
  if (!latest) return { changeDirection: 'none', totalRecords: 0, unit: pet.unit }
  const change = previous && Math.round((latest.weight - previous.weight) * 1000) / 1000
  return {
    latestWeight: latest.weight,
    previousWeight: previous?.weight,
    changeDirection: change === undefined ? 'none' : change > 0 ? 'up' : change < 0 ? 'down' : 'flat',
    changeValue: change,
    latestRecordedAt: latest.recordedAt,
    totalRecords: older.length + (previous ? 2 : 1),
    unit: latest.unit,
  }
}

/** The pet's profile says what it weighed last. */
const updateProfile = (pet: Pet) => void (pet.weight = weightsOf(pet)[0]?.weight ?? '')
for (const pet of [milkTea, grey, bean, bread]) updateProfile(pet)

/** What grown ones of a breed weigh when all is well, small animals in g, others in kg. No range fits a whole species. */
const HEALTHY: Record<string, [min: number, max: number]> = {
  中华田园犬: [10, 25],
  柯基: [9, 13.6],
  金毛: [25, 34],
  拉布拉多: [25, 36],
  柴犬: [7, 11],
  泰迪: [3, 6],
  边境牧羊犬: [14, 25],
  萨摩耶: [16, 30],
  哈士奇: [16, 27],
  中华田园猫: [3.5, 5.5],
  英短: [4, 6.5],
  美短: [3.5, 7],
  布偶: [4.5, 9],
  橘猫: [4, 5.4],
  暹罗: [3, 6],
  缅因: [4, 8.2],
  狸花猫: [3.5, 6],
  垂耳兔: [1.4, 2.2],
  侏儒兔: [0.8, 1.2],
  狮子兔: [1.2, 1.7],
  虎皮鹦鹉: [30, 40],
  玄凤鹦鹉: [80, 120],
  文鸟: [22, 30],
  龙猫: [400, 700],
  刺猬: [300, 600],
}

/** Nothing for one that still grows: from week to week it should weigh more. */
function ageGroupOf({ birth_date: birth }: Pet) {
  if (!birth) return '全龄'
  const years = (Date.now() - new Date(birth).getTime()) / (365.25 * DAY)
  if (years < 1) return undefined
  return years < 8 ? '成年期' : '老年期'
}

function rangeOf(pet: Pet): WeightRange | undefined {
  const healthy = HEALTHY[pet.breed ?? '']
  const ageGroupLabel = ageGroupOf(pet)
  if (!healthy || !ageGroupLabel || pet.unit !== unitOf(pet)) return undefined
  const [minWeight, maxWeight] = healthy
  const { latestWeight } = summaryOf(pet)
  const outside = latestWeight === undefined ? 0 : Math.max(minWeight - latestWeight, latestWeight - maxWeight)
  return {
    minWeight,
    maxWeight,
    latestWeight,
    latestWeightStatus: latestWeight === undefined ? '' : outside <= 0 ? 'normal' : latestWeight < minWeight ? 'low' : 'high',
    difference: outside > 0 ? Math.round(outside * 100) / 100 : undefined,
    unit: pet.unit,
    ageGroupLabel,
  }
}

export const weightRecords = area()

weightRecords.get('/pets/:id/weights', signedIn, call => {
  const pet = petOf(call)
  const { startDate, endDate } = call.req.query()
  const from = startDate ? momentOf(startDate, '开始时间') : -Infinity
  const until = endDate ? momentOf(endDate, '结束时间') + AHEAD : Infinity
  const inPeriod = weightsOf(pet).filter(({ recordedAt }) => {
    const moment = momentOf(recordedAt, '时间')
    return moment >= from && moment <= until
  })
  const { items: records, pagination } = recordPageOf(call, inPeriod)
  return ok<WeightList>(call, { records, pagination, summary: summaryOf(pet) })
})

weightRecords.post('/pets/:id/weights', signedIn, async call => {
  const pet = petOf(call)
  const { weight, unit, recorded_at, note } = await bodyOf(call)
  const moment = momentOf(recorded_at, '记录时间')
  if (moment > Date.now() + AHEAD) refuse(400, 'INVALID_INPUT', '记录时间不能晚于当前时间')
  weights.push({
    id: newId(),
    petId: pet.id,
    weight: numberOf(weight, { name: '体重', min: 0.001, max: 99_999.999 }),
    unit: textOf(unit, { name: '单位', max: 10 }) || pet.unit,
    recordedAt: wallClock(moment),
    note: textOf(note, { name: '备注', max: 100 }),
  })
  updateProfile(pet)
  did(caller(call), 'weight_record_created', weights.at(-1)!.id)
  return ok(call)
})

weightRecords.delete('/pets/:id/weights/:record', signedIn, call => {
  const pet = petOf(call)
  const id = idOf(call.req.param('record'))
  const index = weights.findIndex(record => record.id === id && record.petId === pet.id)
  if (index < 0) notFound('这条记录已经不在了')
  weights.splice(index, 1)
  updateProfile(pet)
  return ok<WeightList>(call, { summary: summaryOf(pet), pagination: recordPageOf(call, weightsOf(pet)).pagination })
})

weightRecords.get('/pets/:id/weight-range', signedIn, call => ok<{ range?: WeightRange }>(call, { range: rangeOf(petOf(call)) }))
