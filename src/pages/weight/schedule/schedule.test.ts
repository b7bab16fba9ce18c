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
