import type { RecordReminder } from '../../src/pages/weight/schedule/reminders'
import {
  area,
  bodyOf,
  caller,
  dayOf,
  idOf,
  momentOf,
  notFound,
  numberOf,
  ok,
  oneOf,
  refuse,
  signedIn,
  textOf,
  type Call,
  type Input,
} from '../http'
import { pets, petsOf } from '../pet/pets'
import { DAY, dayBefore, MINUTE, today, wallClock } from '../times'
import type { User } from '../user/users'
import { newId, petNamed } from './owners'

interface Reminder extends Omit<RecordReminder, 'nextTriggerAt'> {
  ownerId: number
  /** By its user. */
  tickedOff?: boolean
}

const COLORS = ['orange', 'blue', 'teal', 'purple', 'pink', 'yellow', 'gray']
const REPEATS = ['once', 'daily', 'weekly']

const blank = (ownerId: number): Reminder => ({
  id: newId(),
  ownerId,
  title: '',
  description: '',
  colorKey: 'orange',
  clientName: '',
  address: '',
  remindTime: '09:00',
  repeatType: 'once',
  repeatDays: [],
  startDate: today(),
  remindEnabled: true,
  remindLeadMinutes: 0,
  isCompleted: false,
  status: 'active',
})

const sample = (days: number, title: string, more: Partial<Reminder> = {}): Reminder => ({
  ...blank(1),
  title,
  startDate: dayBefore(-days),
  remindLeadMinutes: 15,
  ...more,
})

const reminders: Reminder[] = [
  sample(0, '给豆包驱虫', {
    remindTime: '20:00',
    clientName: '豆包',
    petId: petNamed('豆包').id,
    colorKey: 'teal',
    description: '滴剂在冰箱上层',
  }),
  sample(-60, '和老陈、面包遛弯', {
    remindTime: '16:30',
    repeatType: 'weekly',
    repeatDays: [6],
    clientName: '豆包',
    petId: petNamed('豆包').id,
    address: '滨江公园东门',
    colorKey: 'blue',
    remindLeadMinutes: 30,
  }),
  sample(-100, '给奶茶称体重', {
    remindTime: '08:00',
    repeatType: 'weekly',
    repeatDays: [2],
    clientName: '奶茶',
    petId: petNamed('奶茶').id,
    colorKey: 'purple',
    remindLeadMinutes: 0,
  }),
  sample(-2, '买猫砂', { remindTime: '19:00', colorKey: 'gray', remindEnabled: false, isCompleted: true }),
  sample(4, '小灰的领养回访', { remindTime: '10:00', clientName: '救助站的阿May', colorKey: 'pink', remindLeadMinutes: 60 }),
  sample(9, '奶茶复查体重', {
    remindTime: '14:30',
    clientName: '奶茶',
    petId: petNamed('奶茶').id,
    address: '阿泽动物医院',
    colorKey: 'orange',
    status: 'paused',
  }),
  {
    ...blank(2),
    title: '和艾米、豆包遛弯',
    startDate: dayBefore(60),
    remindTime: '16:30',
    repeatType: 'weekly',
    repeatDays: [6],
    colorKey: 'blue',
  },
]

/** The first moment from now on at which the phone is told, that is some minutes before the time itself. */
function nextTriggerAt({ status, isCompleted, remindEnabled, remindLeadMinutes, ...item }: Reminder): string | undefined {
  if (status !== 'active' || isCompleted || !remindEnabled) return undefined
  for (let ahead = 0; ahead <= 366; ahead += 1) {
    const day = item.repeatType === 'once' ? item.startDate : dayBefore(-ahead)
    const fits = day >= item.startDate && (!item.endDate || item.repeatType === 'once' || day <= item.endDate)
    const weekday = new Date(`${day}T00:00:00Z`).getUTCDay()
    const trigger = momentOf(`${day}T${item.remindTime}`, '时间') - remindLeadMinutes * MINUTE
    if (fits && trigger > Date.now() && (item.repeatType !== 'weekly' || item.repeatDays.includes(weekday)))
      return new Date(trigger).toISOString()
    if (item.repeatType === 'once') return undefined
  }
  return undefined
}

const recordOf = (reminder: Reminder): RecordReminder => ({ ...reminder, nextTriggerAt: nextTriggerAt(reminder) })

function reminderOf(call: Call): Reminder {
  const id = idOf(call.req.param('id'))
  return reminders.find(reminder => reminder.id === id && reminder.ownerId === caller(call).id) ?? notFound('这条日程已经不在了')
}

const timeOf = (value: unknown) =>
  /^([01]\d|2[0-3]):[0-5]\d$/.test(String(value)) ? String(value) : refuse(400, 'INVALID_INPUT', '请选择时间')

/** Each screen sends only what it knows of an item. */
function changesOf(body: Input, user: User): Partial<Reminder> {
  const read: { [Field in keyof Reminder]?: (value: unknown) => Reminder[Field] } = {
    title: value => textOf(value, { name: '标题', min: 1, max: 100 }),
    description: value => textOf(value, { name: '说明', max: 80 }),
    colorKey: value => oneOf(value, COLORS, '颜色'),
    clientName: value => textOf(value, { name: '对象', max: 100 }),
    address: value => textOf(value, { name: '地址', max: 255 }),
    remindTime: timeOf,
    repeatType: value => oneOf(value, REPEATS, '重复方式'),
    repeatDays: value => (Array.isArray(value) ? value.map(day => numberOf(day, { name: '星期', max: 6 })) : []),
    startDate: value => (value ? dayOf(value, '日期') : today()),
    endDate: value => (value ? dayOf(value, '结束日期') : undefined),
    remindEnabled: Boolean,
    remindLeadMinutes: value => numberOf(value, { name: '提前时间', max: 24 * 60 }),
    status: value => oneOf(value, ['active', 'paused'], '状态'),
    petId: value => (value ? petsOf(user).find(({ id }) => id === value)?.id : undefined),
  }
  const known = Object.entries(read).filter(([field]) => body[field] !== undefined)
  return Object.fromEntries(known.map(([field, readValue]) => [field, readValue(body[field])]))
}

/** For the next dose or visit of a health record, from some days before on; none when its day has passed. */
export function remindOfHealth(
  ownerId: number,
  item: Pick<Reminder, 'title' | 'petId' | 'clientName' | 'remindTime'>,
  due: string,
  advanceDays: number,
) {
  if (due < today()) return undefined
  const start = new Date(new Date(`${due}T00:00:00Z`).getTime() - advanceDays * DAY).toISOString().slice(0, 10)
  const [, month, day] = due.split('-').map(Number)
  const title = `${item.title}（${month}月${day}日到期）`
  const reminder: Reminder = { ...blank(ownerId), ...item, title, colorKey: 'teal', startDate: start < today() ? today() : start }
  // Today its hour has passed.
  if (!nextTriggerAt(reminder)) {
    const soon = wallClock(Date.now() + MINUTE)
    Object.assign(reminder, { startDate: soon.slice(0, 10), remindTime: soon.slice(11, 16) })
  }
  reminders.push(reminder)
  return reminder.id
}

/** Once the dose or visit that it was for has been recorded; not any more when that record is deleted. */
export function completeReminder(id: number | undefined, isCompleted = true) {
  const reminder = reminders.find(one => one.id === id)
  if (reminder && !reminder.tickedOff) reminder.isCompleted = isCompleted
}

export function reminderStatusOf(id: number | undefined): 'active' | 'paused' | 'completed' | undefined {
  const reminder = reminders.find(one => one.id === id)
  if (!reminder) return undefined
  if (reminder.isCompleted) return 'completed'
  return reminder.status === 'paused' ? 'paused' : 'active'
}

export function forgetReminder(id: number | undefined) {
  const index = reminders.findIndex(reminder => reminder.id === id)
  if (index >= 0) reminders.splice(index, 1)
}

export const recordReminders = area()

/** With a period those that may fall into it; on which of its days they do, the app works out. */
recordReminders.get('/record-reminders', signedIn, call => {
  const { dateFrom = '', dateTo = '9999' } = call.req.query()
  const own = reminders.filter(({ ownerId, petId, startDate, endDate, repeatType }) => {
    const last = repeatType === 'once' ? startDate : (endDate ?? '9999')
    // A deleted pet needs no more reminders. Who only stops caring for one keeps their own.
    const isNeeded = !petId || pets.some(({ id }) => id === petId)
    return isNeeded && ownerId === caller(call).id && startDate <= dateTo && last >= dateFrom
  })
  return ok<{ list: RecordReminder[] }>(call, { list: own.map(recordOf) })
})

recordReminders.post('/record-reminders', signedIn, async call => {
  const user = caller(call)
  const body = await bodyOf(call)
  const reminder = { ...blank(user.id), ...changesOf({ title: '', ...body }, user) }
  reminders.push(reminder)
  return ok<RecordReminder>(call, recordOf(reminder))
})

recordReminders.get('/record-reminders/:id', signedIn, call => ok<RecordReminder>(call, recordOf(reminderOf(call))))

recordReminders.put('/record-reminders/:id', signedIn, async call => {
  const reminder = reminderOf(call)
  Object.assign(reminder, changesOf(await bodyOf(call), caller(call)))
  return ok<RecordReminder>(call, recordOf(reminder))
})

recordReminders.patch('/record-reminders/:id/completion', signedIn, async call => {
  const reminder = reminderOf(call)
  reminder.isCompleted = reminder.tickedOff = (await bodyOf(call)).isCompleted === true
  return ok<RecordReminder>(call, recordOf(reminder))
})

recordReminders.delete('/record-reminders/:id', signedIn, call => {
  forgetReminder(reminderOf(call).id)
  return ok(call)
})
