import { expect, it, vi } from 'vitest'

import { call } from '../../test/backend'
import { petTypes } from '../pet/pets'
import { dayBefore, monthsSince, today } from '../times'
import { petNamed } from './owners'

const milkTea = petNamed('奶茶').id
const bean = petNamed('豆包').id

it('judges a weight, and puts the latest one into the profile', async () => {
  const { data } = await call('艾米', 'GET', `/pets/${milkTea}/weight-range`)
  expect(data).toMatchObject({ range: { maxWeight: 5.4, latestWeightStatus: 'high', difference: 0.45 } })
  await call('艾米', 'POST', `/pets/${milkTea}/weights`, { weight: 5.3, unit: 'kg', recorded_at: `${today()}T00:01:00`, note: '' })
  const { data: profile } = await call('艾米', 'GET', `/pets/${milkTea}`)
  expect(profile).toMatchObject({ pet: { weight: 5.3 } })
})

it('judges each breed by what it weighs itself, and says nothing of one that it doesn’t know', async () => {
  const judge = async (type: string, breed: string, weight: number) => {
    const { data } = await call<{ pet: { id: number } }>('艾米', 'POST', '/pets/add', { name: '阿福', type, breed, gender: '弟弟' })
    await call('艾米', 'POST', `/pets/${data.pet.id}/weights`, { weight, recorded_at: `${today()}T00:01:00` })
    const { data: answer } = await call<{ range?: { latestWeightStatus: string } }>('艾米', 'GET', `/pets/${data.pet.id}/weight-range`)
    return answer.range?.latestWeightStatus
  }
  expect([await judge('狗狗', '金毛', 30), await judge('猫猫', '缅因', 7.5), await judge('兔兔', '侏儒兔', 0.9)]).toEqual(
    Array(3).fill('normal'),
  )
  expect([await judge('鸟', '虎皮鹦鹉', 55), await judge('狗狗', '杜宾', 38)]).toEqual(['high', undefined])
  const known = petTypes.slice(0, 4).flatMap(({ name, breeds }) => breeds.slice(0, -1).map(breed => judge(name, breed.name, 0.001)))
  expect(new Set(await Promise.all(known))).toEqual(new Set(['low']))
})

it('takes the time of a phone further east, and judges no puppy by what grown ones weigh', async () => {
  const { data } = await call<{ pet: { id: number } }>('艾米', 'POST', '/pets/add', {
    name: '年糕',
    type: '狗狗',
    breed: '柯基',
    gender: '弟弟',
    birth_date: dayBefore(35),
  })
  const hereInTokyo = new Date(Date.now() + 9 * 3_600_000).toISOString().slice(0, 16)
  const weight = { weight: 1.8, unit: 'kg', recorded_at: `${hereInTokyo}:00`, note: '' }
  expect((await call('艾米', 'POST', `/pets/${data.pet.id}/weights`, weight)).http).toBe(200)
  const untilNow = `/pets/${data.pet.id}/weights?endDate=${new Date().toISOString()}`
  expect((await call('艾米', 'GET', untilNow)).data).toMatchObject({ records: [{ weight: 1.8 }] })
  expect((await call('艾米', 'GET', `/pets/${data.pet.id}/weight-range`)).data).toEqual({})
})

it('keeps the records of others out of reach', async () => {
  expect((await call('小满', 'GET', `/pets/${milkTea}/weights`)).http).toBe(404)
  const { data } = await call<{ list: { id: number }[] }>('艾米', 'GET', '/record-reminders')
  expect((await call('小满', 'DELETE', `/record-reminders/${data.list[0]!.id}`)).http).toBe(404)
  expect((await call('', 'GET', '/pets/expenses/overview')).http).toBe(401)
})

it.each(['weights', 'diets', 'meal-plans'])('lets nobody delete the %s of another pet through their own one', async records => {
  const idsOf = async () => {
    const { data } = await call<{ records: { id: number }[] }>('艾米', 'GET', `/pets/${milkTea}/${records}`)
    return data.records.map(({ id }) => id)
  }
  const before = await idsOf()
  const { http } = await call('小满', 'DELETE', `/pets/${petNamed('团团').id}/${records}/${before[0]}`)
  expect([http, await idsOf()]).toEqual([404, before])
})

it('puts the next dose of a vaccination into the schedule, and takes it out again with its record', async () => {
  const body = {
    category: 'deworming',
    itemName: '驱虫',
    recordDate: today(),
    enableReminder: true,
    reminderTime: '20:00',
    reminderAdvanceDays: 2,
  }
  await call('艾米', 'POST', `/pets/${bean}/health-records`, { ...body, nextDueDate: dayBefore(-30) })
  const titles = async () => {
    const { data } = await call<{ list: { title: string; startDate: string }[] }>('艾米', 'GET', '/record-reminders')
    return data.list.filter(({ title }) => title.startsWith('豆包的驱虫')).map(({ title, startDate }) => [title, startDate])
  }
  const [, month, day] = dayBefore(-30).split('-').map(Number)
  expect(await titles()).toEqual([[`豆包的驱虫（${month}月${day}日到期）`, dayBefore(-28)]])

  const { data } = await call<{ records: { id: number; itemName: string; reminder?: object }[] }>(
    '艾米',
    'GET',
    `/pets/${bean}/health-records`,
  )
  const record = data.records.find(({ itemName }) => itemName === '驱虫')!
  expect(record.reminder).toEqual({ status: 'active' })
  await call('艾米', 'DELETE', `/pets/${bean}/health-records/${record.id}`)
  expect(await titles()).toEqual([])
})

it('reminds only of what follows the newest record, and in time of what is due today', async () => {
  const path = `/pets/${bean}/health-records`
  const add = (daysAgo: number, reminderTime = '20:00') =>
    call('艾米', 'POST', path, {
      category: 'checkup',
      itemName: '验血',
      recordDate: dayBefore(daysAgo),
      nextDueDate: reminderTime === '00:00' ? today() : dayBefore(-30),
      enableReminder: true,
      reminderTime,
    })
  const recorded = async () => {
    const { data } = await call<{ records: { id: number; itemName: string; reminder?: { status: string } }[] }>('艾米', 'GET', path)
    return data.records.filter(({ itemName }) => itemName === '验血')
  }
  await add(20)
  await add(10)
  await add(30)
  const reminders = async () => (await recorded()).map(({ reminder }) => reminder?.status)
  expect(await reminders()).toEqual(['active', 'completed', undefined])
  const deleteNewest = async () => call('艾米', 'DELETE', `${path}/${(await recorded())[0]!.id}`)
  await deleteNewest()
  expect(await reminders()).toEqual(['active', undefined])
  await deleteNewest()
  expect(await reminders()).toEqual(['active'])

  const latest = async () => {
    const { data } = await call<{ list: { id: number; title: string; nextTriggerAt?: string }[] }>('艾米', 'GET', '/record-reminders')
    return data.list.findLast(({ title }) => title.startsWith('豆包的验血'))!
  }
  await call('艾米', 'PATCH', `/record-reminders/${(await latest()).id}/completion`, { isCompleted: true })
  await add(5)
  await deleteNewest()
  expect(await reminders(), 'its user had ticked it off').toEqual(['completed'])

  await add(0, '00:00')
  const next = new Date((await latest()).nextTriggerAt!).getTime()
  expect(next - Date.now()).toBeLessThanOrEqual(60_000)
})

it('lets each screen change only its half of an item', async () => {
  const { data: item } = await call<{ id: number }>('老陈', 'POST', '/record-reminders', {
    title: '遛弯',
    remindTime: '07:00',
    startDate: dayBefore(-1),
  })
  await call('老陈', 'PUT', `/record-reminders/${item.id}`, { clientName: '面包', remindLeadMinutes: 30 })
  const { data } = await call('老陈', 'GET', `/record-reminders/${item.id}`)
  const tomorrow = new Date(`${dayBefore(-1)}T06:30:00+08:00`).toISOString()
  expect(data).toMatchObject({ title: '遛弯', clientName: '面包', remindEnabled: true, nextTriggerAt: tomorrow })
})

it('reminds of no pet that was deleted, but still of one that the user no longer cares for', async () => {
  const bread = petNamed('面包').id
  const { data: item } = await call<{ id: number }>('艾米', 'POST', '/record-reminders', {
    title: '遛弯',
    remindTime: '07:00',
    petId: bread,
  })
  const isListed = async () => {
    const { data } = await call<{ list: { id: number }[] }>('艾米', 'GET', '/record-reminders')
    return data.list.some(({ id }) => id === item.id)
  }
  await call('艾米', 'DELETE', `/pets/${bread}/collaborators/self`)
  expect(await isListed()).toBe(true)
  await call('老陈', 'DELETE', `/pets/${bread}`)
  expect(await isListed()).toBe(false)
})

it('counts a year from the birthday on, by the day where the people live', () => {
  vi.useFakeTimers({ now: new Date('2026-03-10T00:30:00+08:00'), toFake: ['Date'] })
  expect(['2024-03-10', '2024-03-11', '2026-02-28', '2026-03-11'].map(monthsSince)).toEqual([24, 23, 0, 0])
  vi.useRealTimers()
})

it('lets nobody see or delete what belongs to the pets of others, not even by way of their own', async () => {
  const { data: added } = await call<{ pet: { id: number } }>('小满', 'POST', '/pets/add', { name: '芝麻', type: '猫猫', gender: '弟弟' })
  for (const [kind, all] of [
    ['expenses', '/pets/expenses/overview'],
    ['health-records', '/pets/health-records'],
  ]) {
    expect((await call('小满', 'GET', all!)).data).toMatchObject({ records: [] })
    const { data } = await call<{ records: { id: number }[] }>('艾米', 'GET', `/pets/${bean}/${kind}`)
    expect((await call('小满', 'DELETE', `/pets/${added.pet.id}/${kind}/${data.records[0]!.id}`)).http).toBe(404)
  }
  const { data: item } = await call('小满', 'POST', '/record-reminders', { title: '遛弯', remindTime: '07:00', petId: bean })
  expect(item).not.toHaveProperty('petId')
  expect((await call('小满', 'GET', '/record-reminders')).data).toEqual({ list: [item] })
})
