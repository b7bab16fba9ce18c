import { expect, it } from 'vitest'

import { refusal, startApp } from '../../../../test/start-app'
import { calendarCells, defaultScheduleTime, occursOn, tasksOn } from './calendar'
import { normalizeReminder, readReminderFlag } from './reminders'
import { computeNextTriggerAt, personalizeReminderTitle } from './trigger'

const item = (fields: object) => normalizeReminder({ id: 1, startDate: '2024-02-26', ...fields })
const weekly = { repeatType: 'weekly', repeatDays: [1, 4] }

it.each([
  [{}, '2024-02-26', true],
  [{}, '2024-02-27', false],
  [{ repeatType: 'daily' }, '2024-02-29', true],
  [{ repeatType: 'daily' }, '2024-02-25', false],
  [{ repeatType: 'daily', endDate: '2024-03-01' }, '2024-03-01', true],
  [{ repeatType: 'daily', endDate: '2024-03-01' }, '2024-03-02', false],
  [weekly, '2024-02-29', true],
  [weekly, '2024-03-01', false],
  [weekly, '2025-01-02', true],
  [{ repeatType: 'monthly' }, '2024-03-26', false],
  [{ startDate: 'soon', repeatType: 'daily' }, '2024-03-26', false],
])('an item with %j is there on %s: %s', (fields, day, there) => expect(occursOn(item(fields), day)).toBe(there))

it('lays a month out in whole weeks', () => {
  const count = (month: string) => calendarCells(month, [], '').length
  expect([count('2026-02'), count('2024-02'), count('2026-08')]).toEqual([28, 35, 42])
  const tasks = [
    item({ id: 1, remindTime: '20:00' }),
    item({ id: 2, remindTime: '08:00', status: 'paused' }),
    item({ id: 3, status: 'deleted' }),
  ]
  expect(tasksOn(tasks, '2024-02-26').map(({ id }) => id)).toEqual([2, 1])
  const at = (time: string) => defaultScheduleTime('2024-02-26', new Date(`2024-02-26T${time}`).getTime())
  expect([at('10:00'), at('23:50'), defaultScheduleTime('2024-02-27', 0)]).toEqual(['10:15', '23:50', ''])
  expect(['off', 0, '', 'yes'].map(flag => readReminderFlag(flag, true))).toEqual([false, false, true, true])
})

it.each([
  ['once', { remindTime: '09:30' }, '2024-02-29 09:30'],
  ['once', { remindTime: '10:01', startDate: '2024-02-28' }, '2024-02-28 10:01'],
  ['once', { remindTime: '10:00', startDate: '2024-02-28' }, undefined],
  ['daily', { remindTime: '10:00' }, '2024-02-29 10:00'],
  ['daily', { remindTime: '24:00' }, undefined],
  ['daily', { endDate: '2024-02-27' }, undefined],
  ['daily', { startDate: '2024-02-28', endDate: '2024-02-28' }, '2024-02-28 12:00'],
  ['daily', { endDate: '2024-02-28', remindTime: '10:00' }, undefined],
  ['daily', { startDate: '2024-12-31' }, '2024-12-31 12:00'],
  ['daily', { startDate: '2024-02-30' }, undefined],
  ['weekly', { repeatDays: [3] }, '2024-02-28 12:00'],
  ['weekly', { repeatDays: [3], remindTime: '09:00' }, '2024-03-06 09:00'],
  ['weekly', { repeatDays: [] }, undefined],
])('on February 28th at ten fires next, %s with %j: %s', (repeatType, fields, expected) => {
  const next = computeNextTriggerAt({ remindTime: '12:00', repeatDays: [], repeatType, ...fields }, new Date('2024-02-28T10:00').getTime())
  expect(next?.toLocaleString('sv').slice(0, 16)).toBe(expected)
})

it('names the pet in a title', () => {
  expect(['记录体重', '豆豆体检', '喂药', '豆豆的药'].map(title => personalizeReminderTitle(title, '豆豆'))).toEqual([
    '记录豆豆的体重',
    '豆豆的体检',
    '喂药',
    '豆豆的药',
  ])
})

it('notes something down, and keeps it although an older answer comes later', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/reminder-list?action=create' })
  await app.tap('保存')
  expect(app.sees('请输入日程标题')).toBe(true)
  await app.type('日程标题', '给奶茶梳毛')
  const slow = app.hold('GET /record-reminders')
  await app.tap('取消')
  await app.wait(400)
  await app.tap('回到今天')
  await slow.arrived
  await app.tap('新建日程')
  await app.type('日程标题', '给奶茶梳毛')
  await app.tap('保存')
  expect(app.requests('POST', '/record-reminders')[0]?.body).toMatchObject({ title: '给奶茶梳毛', remindTime: '10:15', repeatType: 'once' })
  app.answer('GET /record-reminders', (_, own) => own())
  slow.release()
  await app.wait(400)
  expect(app.seen('已记下', '给奶茶梳毛')).toEqual({ 已记下: true, 给奶茶梳毛: true })
})

it('never overwrites an item that could not be read', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/reminder-list' })
  app.answer('GET /record-reminders/*', () => refusal(500, 'INTERNAL_ERROR', '稍后再来'))
  await app.go('/pages/weight/reminder-edit?id=5')
  await app.tap('知道了')
  await app.wait(400)
  app.answer('GET /record-reminders/*', () => item({ title: '遛弯', ...weekly, petId: 7 }))
  await app.tap('保存修改')
  expect([app.requests('PUT').length, app.sees('每周 · 周一、周四')]).toEqual([0, true])
  app.answer('PUT /record-reminders/*', () => item({}))
  await app.tap('保存修改')
  expect(app.requests('PUT')[0]?.body).toMatchObject({
    title: '遛弯',
    repeatType: 'weekly',
    repeatDays: [1, 4],
    petId: 7,
    status: 'active',
  })
})

const openDay = async (app: Awaited<ReturnType<typeof startApp>>, day: string) => {
  document.querySelector<HTMLElement>(`.page:not([inert]) [data-day="${day}"]`)!.click()
  await app.settle()
}

it('changes an item where it stands, and nothing of it that was left alone', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/reminder-list' })
  await openDay(app, '2026-03-21')
  await app.tap('和老陈、面包遛弯', '.task__row')
  await app.type('日程标题', '和面包遛弯')
  await app.tap('保存')
  await app.wait(400)
  expect(app.seen('3月21日 周六 1 项')).toEqual({ '3月21日 周六 1 项': true })

  await openDay(app, '2026-03-14')
  await app.tap('小灰的领养回访', '.task__row')
  app.phone.pickers.date = async () => '2026-03-10'
  await app.tap('日期2026-03-14')
  await app.tap('保存')
  const sent = { timezone: 'Asia/Shanghai', remindEnabled: true }
  expect(app.requests('PUT').map(({ body }) => body)).toEqual([
    {
      ...sent,
      title: '和面包遛弯',
      colorKey: 'blue',
      clientName: '豆包',
      startDate: '2026-03-21',
      remindTime: '16:30',
      address: '滨江公园东门',
      remindLeadMinutes: 30,
    },
    {
      ...sent,
      title: '小灰的领养回访',
      colorKey: 'pink',
      clientName: '救助站的阿May',
      startDate: '2026-03-10',
      remindTime: '10:00',
      address: '',
      remindLeadMinutes: 60,
    },
  ])
})

it('notes something down for the day that is open or picked, and keeps it when saving fails', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/reminder-list' })
  await openDay(app, '2026-03-14')
  await app.tap('+ 新增')
  await app.type('日程标题', '剪指甲')
  app.phone.pickers.time = async () => '18:40'
  await app.tap('时间请选择')
  await app.tap('提醒', '[role="switch"]')
  await app.tap('提前1小时')
  let fail = () => {}
  app.answer('POST /record-reminders', () => new Promise(resolve => (fail = () => resolve(new Error('offline')))))
  await app.tap('保存')
  await app.tap('取消')
  fail()
  await app.wait(400)
  app.answer('POST /record-reminders', (_, own) => own())
  app.phone.pickers.date = async () => '2026-04-30'
  await app.tap('日期2026-03-14')
  await app.tap('保存')
  await app.wait(400)
  expect(app.requests('POST', '/record-reminders').map(({ body }) => body)).toMatchObject(
    ['2026-03-14', '2026-04-30'].map(startDate => ({
      title: '剪指甲',
      startDate,
      remindTime: '18:40',
      repeatType: 'once',
      remindEnabled: true,
      remindLeadMinutes: 60,
    })),
  )
  const allow = '开启系统通知后，日程到点前会及时提醒你。'
  expect(app.seen('2026年4月', '剪指甲', allow)).toEqual({ '2026年4月': true, 剪指甲: true, [allow]: true })
})

it('ticks off and deletes the item that was opened', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/reminder-list' })
  await openDay(app, '2026-03-14')
  await app.tap('和老陈、面包遛弯', '.task__row')
  await app.tap('标记为已完成')
  const ticked = (title: string) => document.querySelector(`[aria-label="完成${title}"]`)?.getAttribute('aria-checked')
  expect([ticked('和老陈、面包遛弯'), ticked('小灰的领养回访')]).toEqual(['true', 'false'])
  await app.tap('删除此日程')
  await app.tap('删除')
  await app.wait(400)
  expect(app.seen('和老陈、面包遛弯', '小灰的领养回访')).toEqual({ '和老陈、面包遛弯': false, 小灰的领养回访: true })
})

it('shows the items of the month that is looked at, once they can be loaded', async () => {
  const answers = { 'GET /record-reminders': () => new Error('offline') }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/reminder-list', answers })
  app.answer('GET /record-reminders', (_, own) => own())
  await app.tap('日程没能更新，点击重试')
  expect(app.sees('小灰的领养回访')).toBe(true)

  const april = app.hold('GET /record-reminders')
  await app.tap('下个月')
  await april.arrived
  app.answer('GET /record-reminders', (_, own) => own())
  await app.tap('上个月')
  april.release()
  await app.settle()
  expect(app.seen('2026年3月', '小灰的领养回访')).toEqual({ '2026年3月': true, 小灰的领养回访: true })
})

it('saves a reminder with everything that it had, and with what was changed', async () => {
  const reminder = {
    id: 5,
    title: '喂药',
    description: '空腹',
    remindTime: '07:30',
    repeatType: 'daily',
    startDate: '2026-03-01',
    endDate: '2026-04-01',
    petId: 1006,
    status: 'paused',
  }
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/weight/reminder-edit?id=5',
    answers: { 'GET /record-reminders/5': () => reminder, 'PUT /record-reminders/5': () => new Error('offline') },
  })
  app.phone.pickers.time = async () => '06:45'
  await app.tap('提醒时间')
  await app.go('/pages/setting/index')
  await app.back()
  await app.tap('保存修改')
  await app.tap('开启提醒')
  await app.tap('取消关联宠物')
  await app.tap('保存修改')
  await app.tap('选择一只宠物，提醒会更好识别')
  await app.tap('小灰', '[role="dialog"] button')
  await app.wait(400)
  await app.tap('保存修改')
  app.phone.pickers.date = async () => '2026-03-11'
  await app.tap('生效起始日')
  await app.tap('结束日期')
  await app.tap('保存修改')
  const { id, ...kept } = reminder
  const { petNamed } = await import('../../../../backend/health/owners')
  const changed = { ...kept, remindTime: '06:45', repeatDays: [] }
  expect(app.requests('PUT', `/record-reminders/${id}`).map(({ body }) => body)).toEqual([
    changed,
    { ...changed, status: 'active', petId: null },
    { ...changed, status: 'active', petId: petNamed('小灰').id },
    { ...changed, status: 'active', petId: petNamed('小灰').id, startDate: '2026-03-11', endDate: '2026-03-11' },
  ])
})

it('saves no reminder whose time has passed, until another day is picked', async () => {
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/weight/reminder-edit?id=5',
    answers: { 'GET /record-reminders/5': () => new Error('offline'), 'PUT /record-reminders/5': () => ({}) },
  })
  app.answer('GET /record-reminders/5', () => item({ title: '复诊', startDate: '2026-03-09', remindTime: '09:00' }))
  await app.tap('重新加载')
  await app.tap('重新设置日期')
  expect([app.sees('提醒时间已过，请调整日期或时间'), app.requests('PUT').length]).toEqual([true, 0])
  app.phone.pickers.date = async () => '2026-03-12'
  await app.tap('提醒日期2026年3月9日（已过期）')
  await app.tap('保存修改')
  expect(app.requests('PUT')[0]?.body).toMatchObject({ title: '复诊', startDate: '2026-03-12', remindTime: '09:00', repeatType: 'once' })
})
