import type {
  HealthCategory,
  HealthRecord,
  HealthRecordList,
  HealthRecordTemplate,
  PetHealthRecords,
} from '../../src/pages/weight/vaccine/records'
import { area, bodyOf, caller, dayOf, idOf, notFound, numberOf, ok, oneOf, recordPageOf, refuse, signedIn, textOf } from '../http'
import { pets, petOf, petsOf, type Pet } from '../pet/pets'
import { DAY, dayBefore, today } from '../times'
import { did } from '../user/deeds'
import { newId, petNamed } from './owners'
import { completeReminder, forgetReminder, remindOfHealth, reminderStatusOf } from './reminders'

type Stored = Pick<HealthRecord, 'id' | 'category' | 'itemName' | 'recordDate'> &
  Partial<Pick<HealthRecord, 'itemKey' | 'doseNumber' | 'totalDoses' | 'nextDueDate' | 'nextDoseNumber' | 'hospital' | 'notes'>> & {
    petId: number
    createdAt: string
    reminderId?: number
    /** Makes the reminder that was wished for with the record. */
    remind?(): number | undefined
  }

const CATEGORIES: HealthCategory[] = ['vaccine', 'checkup', 'deworming']
const VACCINE_REMINDER = { time: '09:30', advanceDays: 3 }

const CORE = {
  cat: { key: 'cat-core', name: '猫三联疫苗', description: '预防猫瘟、杯状和疱疹病毒，首年三针，之后每年一针' },
  dog: { key: 'dog-core', name: '犬四联疫苗', description: '预防犬瘟热、细小、腺病毒和副流感，首年三针，之后每年一针' },
}

const isCat = ({ type = '' }: Pet) => type.includes('猫')
const isSupported = ({ type = '' }: Pet) => /猫|狗|犬/.test(type)

/** What is recommended for a pet; a first dose is planned only while it is young enough for one. */
function templatesOf(pet: Pet): Record<HealthCategory, HealthRecordTemplate[]> {
  const start = pet.birth_date ? dayBefore(-56, new Date(pet.birth_date).getTime()) : ''
  return {
    vaccine: [
      {
        ...CORE[isCat(pet) ? 'cat' : 'dog'],
        schedule: [{ dose: 1, nextIntervalDays: 21 }, { dose: 2, nextIntervalDays: 21 }, { dose: 3 }],
        booster: { intervalDays: 365 },
        defaultReminder: VACCINE_REMINDER,
        recommendedStartDate: start > today() ? start : undefined,
      },
      {
        key: 'rabies',
        name: '狂犬疫苗',
        description: '满三个月接种，之后每年一针',
        schedule: [{ dose: 1, nextIntervalDays: 365 }],
        booster: { intervalDays: 365 },
        defaultReminder: VACCINE_REMINDER,
      },
    ],
    checkup: [
      {
        key: 'yearly',
        name: '年度体检',
        description: '血常规、生化、尿检，每年一次',
        frequencyDays: 365,
        defaultReminder: { time: '10:00', advanceDays: 7 },
      },
      {
        key: 'teeth',
        name: '口腔检查',
        description: '牙结石和牙龈，半年一次',
        frequencyDays: 180,
        defaultReminder: { time: '10:00', advanceDays: 3 },
      },
    ],
    deworming: [
      {
        key: 'outer',
        name: '体外驱虫',
        description: '滴剂，每月一次',
        frequencyDays: 30,
        defaultReminder: { time: '20:00', advanceDays: 1 },
      },
      {
        key: 'inner',
        name: '体内驱虫',
        description: '药片，每三个月一次',
        frequencyDays: 90,
        defaultReminder: { time: '20:00', advanceDays: 1 },
      },
    ],
  }
}

const sample = (
  petName: string,
  category: HealthCategory,
  itemKey: string,
  itemName: string,
  days: number,
  more: Partial<Stored> = {},
): Stored => ({
  id: newId(),
  petId: petNamed(petName).id,
  category,
  itemKey,
  itemName,
  recordDate: dayBefore(days),
  createdAt: new Date(Date.now() - days * DAY).toISOString(),
  hospital: '阿泽动物医院',
  ...more,
})
const due = (days: number) => ({ nextDueDate: dayBefore(-days) })
const reminded = (petName: string, item: string, days: number) => ({
  ...due(days),
  reminderId: remindOfHealth(
    1,
    { title: `${petName}的${item}`, petId: petNamed(petName).id, clientName: petName, remindTime: '09:30' },
    dayBefore(-days),
    3,
  ),
})

const records: Stored[] = [
  sample('豆包', 'vaccine', 'rabies', '狂犬疫苗', 360, { doseNumber: 3, nextDoseNumber: 4, ...reminded('豆包', '狂犬疫苗', 5) }),
  sample('豆包', 'vaccine', 'rabies', '狂犬疫苗', 725, { doseNumber: 2, nextDoseNumber: 3, ...due(-360) }),
  sample('豆包', 'vaccine', 'dog-core', '犬四联疫苗', 150, {
    doseNumber: 5,
    totalDoses: 3,
    nextDoseNumber: 6,
    ...due(215),
    notes: '打完要了三块饼干',
  }),
  sample('奶茶', 'vaccine', 'cat-core', '猫三联疫苗', 120, { doseNumber: 4, totalDoses: 3, nextDoseNumber: 5, ...due(245) }),
  sample('奶茶', 'vaccine', 'cat-core', '猫三联疫苗', 485, {
    doseNumber: 3,
    totalDoses: 3,
    nextDoseNumber: 4,
    ...due(-120),
    notes: '全程安静，出门才骂人',
  }),
  sample('小灰', 'vaccine', 'cat-core', '猫三联疫苗', 340, {
    doseNumber: 3,
    totalDoses: 3,
    nextDoseNumber: 4,
    ...reminded('小灰', '猫三联疫苗', 25),
  }),
  sample('小灰', 'vaccine', 'cat-core', '猫三联疫苗', 361, {
    doseNumber: 2,
    totalDoses: 3,
    nextDoseNumber: 3,
    ...due(-340),
    hospital: '救助站',
  }),
  sample('豆包', 'checkup', 'yearly', '年度体检', 20, { ...due(345), notes: '一切正常，医生夸它结实' }),
  sample('奶茶', 'checkup', 'yearly', '年度体检', 182, { ...due(183), notes: '超重一公斤，开始减肥' }),
  sample('豆包', 'deworming', 'outer', '体外驱虫', 33, { ...due(-3), hospital: '' }),
  sample('豆包', 'deworming', 'outer', '体外驱虫', 63, { ...due(-33), hospital: '' }),
  sample('奶茶', 'deworming', 'inner', '体内驱虫', 40, { ...due(50), hospital: '' }),
  sample('面包', 'vaccine', 'rabies', '狂犬疫苗', 200, { doseNumber: 2, nextDoseNumber: 3, ...due(165) }),
]

const newestFirst = (list: Stored[]) =>
  list.toSorted(
    (one, other) =>
      other.recordDate.localeCompare(one.recordDate) ||
      (other.doseNumber ?? 0) - (one.doseNumber ?? 0) ||
      other.createdAt.localeCompare(one.createdAt) ||
      other.id - one.id,
  )

/** What is recorded of the same item for the same pet, newest first, with this record. */
const seriesOf = (record: Stored) =>
  newestFirst([record, ...records.filter(one => one !== record && one.petId === record.petId && keyOf(one) === keyOf(record))])

const petFields = ({ id, name, avatar, type, birth_date, birth_date_precision }: Pet) => ({
  id,
  name,
  avatar,
  type,
  birthDate: birth_date,
  birthDatePrecision: birth_date_precision,
})

function recordOf({ reminderId, ...record }: Stored) {
  const pet = pets.find(({ id }) => id === record.petId)!
  const status = reminderStatusOf(reminderId)
  return { ...record, petName: pet.name, petType: pet.type, petAvatar: pet.avatar, reminder: status && { status } }
}

/** Of each item only its newest record says what comes next. */
function overviewOf(own: Stored[]): PetHealthRecords['overview'] {
  const latest = own.filter((record, index) => own.findIndex(one => keyOf(one) === keyOf(record)) === index)
  const coming = latest
    .filter(({ nextDueDate }) => nextDueDate)
    .toSorted((one, other) => one.nextDueDate!.localeCompare(other.nextDueDate!))
  const [nearest] = coming
  return {
    upcomingCount: coming.filter(({ nextDueDate }) => nextDueDate! <= dayBefore(-30)).length,
    nearest: nearest && { ...nearest, reminderStatus: reminderStatusOf(nearest.reminderId) },
  }
}
const keyOf = ({ category, itemKey, itemName }: Stored) => `${category}:${itemKey || itemName}`

export const vaccineBook = area()

vaccineBook.get('/pets/health-records', signedIn, call => {
  const own = petsOf(caller(call))
  const { category, petId } = call.req.query()
  const wanted = newestFirst(
    records.filter(
      record =>
        own.some(({ id }) => id === record.petId) &&
        (!category || record.category === category) &&
        (!petId || String(record.petId) === petId),
    ),
  )
  const { items, pagination } = recordPageOf(call, wanted)
  return ok<HealthRecordList>(call, { pets: own.map(petFields), records: items.map(recordOf), pagination })
})

vaccineBook.get('/pets/:id/health-records', signedIn, call => {
  const pet = petOf(call)
  const own = newestFirst(records.filter(({ petId }) => petId === pet.id))
  return ok<PetHealthRecords>(call, {
    pet: petFields(pet),
    records: own.map(recordOf),
    overview: overviewOf(own),
    templates: isSupported(pet) ? templatesOf(pet) : {},
  })
})

vaccineBook.post('/pets/:id/health-records', signedIn, async call => {
  const pet = petOf(call)
  if (!isSupported(pet)) refuse(400, 'INVALID_INPUT', '仅支持猫/狗宠物')
  const body = await bodyOf(call)
  const category = oneOf(body.category, CATEGORIES, '类别')
  const itemName = textOf(body.itemName, { name: '记录项目', min: 1, max: 40 })
  const doseNumber = category === 'vaccine' ? numberOf(body.doseNumber, { name: '针次', min: 1, max: 99 }) : undefined
  const nextDueDate = body.nextDueDate === undefined ? undefined : dayOf(body.nextDueDate, '下次时间')
  const recordDate = dayOf(body.recordDate, '记录日期')
  if (recordDate > dayBefore(-1)) refuse(400, 'INVALID_INPUT', '记录日期不能晚于今天')
  const item = {
    title: `${pet.name}的${itemName}`,
    petId: pet.id,
    clientName: pet.name,
    remindTime: textOf(body.reminderTime, { name: '提醒时间', max: 5 }) || '09:00',
  }
  const advance = body.reminderAdvanceDays === undefined ? 0 : numberOf(body.reminderAdvanceDays, { name: '提前天数', max: 365 })
  const record: Stored = {
    id: newId(),
    petId: pet.id,
    category,
    itemName,
    itemKey: textOf(body.itemKey, { name: '项目', max: 40 }),
    recordDate,
    doseNumber,
    totalDoses: body.totalDoses === undefined ? undefined : numberOf(body.totalDoses, { name: '针次', max: 99 }),
    nextDueDate,
    nextDoseNumber: doseNumber && doseNumber + 1,
    hospital: textOf(body.hospital, { name: '机构', max: 50 }),
    notes: textOf(body.notes, { name: '备注', max: 120 }),
    createdAt: new Date().toISOString(),
  }
  if (body.enableReminder === true && nextDueDate) record.remind = () => remindOfHealth(caller(call).id, item, nextDueDate, advance)
  const [newest, ...older] = seriesOf(record)
  // What is added later about an earlier day calls for nothing, unless it turns out to be the newest after all.
  if (newest === record) {
    record.reminderId = record.remind?.()
    for (const { reminderId } of older) completeReminder(reminderId)
  }
  records.push(record)
  if (category === 'vaccine') did(caller(call), 'vaccine_record_created', record.id)
  return ok(call)
})

vaccineBook.delete('/pets/:id/health-records/:record', signedIn, call => {
  const pet = petOf(call)
  const id = idOf(call.req.param('record'))
  const record = records.find(one => one.id === id && one.petId === pet.id) ?? notFound('这条记录已经不在了')
  const [newest, before] = seriesOf(record)
  if (newest === record && before) {
    before.reminderId ??= before.remind?.()
    completeReminder(before.reminderId, false)
  }
  records.splice(records.indexOf(record), 1)
  forgetReminder(record.reminderId)
  return ok(call)
})
