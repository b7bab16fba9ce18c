import { expect, it } from 'vitest'

import { startApp } from '../../../../test/start-app'
import { describeDueStatus, describePet, describeRecords, getActionableRecords, highlightReminder } from './due'
import { compareHealthRecords, describePetSpecies, normalizeRecord, readHealthPet, type HealthRecordTemplate } from './records'
import {
  autoNextDue,
  chosenNextDue,
  computeTemplateMeta,
  getTemplateRecords,
  hasExistingDose,
  isOutdated,
  reminderAdvanceDays,
  reminderPreview,
  reminderTime,
  type HealthEntry,
} from './templates'

const TODAY = new Date('2024-03-10T15:00').getTime()
const record = (fields: object) =>
  normalizeRecord({ id: 1, petId: 7, petName: '豆包', itemKey: 'a', itemName: '狂犬疫苗', ...fields }, 'vaccine')

it.each([
  ['2024-03-09', 'expired', '已过1天', true],
  ['2024-03-10', 'expired', '今天', true],
  ['2024-03-17', 'warning', '7天后', true],
  ['2024-03-18', 'warning', '8天后', false],
  ['2024-04-09', 'warning', '30天后', false],
  ['2024-04-10', 'normal', '正常', false],
  ['', 'muted', '待安排', false],
])('on March 10th calls what is due on "%s" %s', (date, tone, text, isUrgent) => {
  expect(describeDueStatus(date, TODAY)).toMatchObject({ tone, text, isUrgent })
})

it('lets only the newest record of an item say what comes next', () => {
  const old = record({ id: 1, doseNumber: 1, recordDate: '2023-03-01', next_due_date: '2024-03-01' })
  const latest = record({ id: 2, doseNumber: 2, recordDate: '2024-03-05', nextDueDate: '2024-03-13', nextDoseNumber: 3 })
  const other = record({ id: 3, petId: 8, recordDate: '2024-01-01' })
  const all = [old, latest, other]
  expect(describeRecords(all, TODAY)).toMatchObject([
    { result: { text: '已完成' }, detail: { label: '后续接种', value: '2024-03-05' } },
    { result: { text: '3天后' }, detail: { label: '下次时间', value: '2024-03-13' } },
    { result: { text: '无提醒' }, detail: { label: '提醒', value: '未设置' } },
  ])
  expect(getActionableRecords(all).map(({ id }) => id)).toEqual([2, 3])
  expect(highlightReminder(all, 'vaccine', true, TODAY)).toMatchObject({ title: '狂犬疫苗加强针即将到期', tone: 'danger', badge: '3天后' })
  expect(highlightReminder(all, 'vaccine', false, TODAY)).toMatchObject({ title: '豆包的狂犬疫苗即将到期', tone: 'warning' })
  expect([old, latest, other].toSorted(compareHealthRecords).map(({ id }) => id)).toEqual([2, 3, 1])
})

it('knows cats and dogs, and how old they are', () => {
  expect(['猫猫', 'Golden Dog', '兔兔', '猫狗'].map(describePetSpecies)).toEqual(['猫', '狗', '宠物', '猫'])
  const age = (birth_date: string, birth_date_precision = 'day') =>
    describePet(readHealthPet({ id: 1, type: '猫', birth_date, birth_date_precision }), [], TODAY)
  expect([age('2024-02-28'), age('2023-03-01'), age('2022-03-01'), age('2023-06-01', 'year')]).toEqual([
    '猫 · 1 月龄',
    '猫 · 1 岁',
    '猫 · 2 岁',
    '猫 · 幼宠',
  ])
  expect(describePet(readHealthPet({ id: 1 }), [record({ recordDate: '2020-05-01' })], TODAY)).toBe('宠物 · 已登记 4 年')
})

const plan: HealthRecordTemplate = {
  key: 'a',
  name: '三联',
  schedule: [{ dose: 1, nextIntervalDays: 30 }, { dose: 2, nextIntervalDays: '21' }, { dose: 3 }],
  booster: { intervalDays: 365 },
  defaultReminder: { time: '8:30', advanceDays: 7 },
}
const entry: HealthEntry = {
  category: 'vaccine',
  reminderEnabled: true,
  recordDate: '2024-01-31',
  dose: 1,
  interval: '',
  manualNextDue: '',
}
const dayOf = (due?: { date: Date }) => due && due.date.toLocaleDateString('sv')

it.each([
  [{}, '2024-03-01', 'template'],
  [{ dose: 2 }, '2025-01-30', 'booster'],
  [{ dose: undefined }, undefined, undefined],
  [{ manualNextDue: '2024-02-02' }, '2024-02-02', 'manual'],
  [{ manualNextDue: '2024-01-31' }, '2024-03-01', 'template'],
  [{ reminderEnabled: false }, undefined, undefined],
  [{ category: 'checkup' as const, interval: '1.5' }, '2024-02-01', 'interval'],
])('finds the next day for %j', (changes, date, source) => {
  const due = chosenNextDue({ ...entry, ...changes }, plan)
  expect([dayOf(due), due?.source]).toEqual([date, source])
})

it('continues a plan where the pet stands', () => {
  const meta = (fields?: object, template = plan) => {
    const records = fields ? [record({ recordDate: '2024-01-31', ...fields })] : []
    const { nextDoseNumber, nextDueDate } = computeTemplateMeta(getTemplateRecords(records, 'vaccine', template), template)
    return [nextDoseNumber, nextDueDate]
  }
  expect(meta(undefined, { ...plan, recommendedStartDate: '2024-05-01T16:30:00Z' })).toEqual([1, '2024-05-02'])
  expect(meta({ doseNumber: 2 })).toEqual([3, '2024-02-21'])
  expect(meta({ doseNumber: 3, nextDoseNumber: 5 })).toEqual([5, '2025-01-30'])
  expect(meta({ doseNumber: 1, nextDueDate: '2024-02-05' })).toEqual([2, '2024-02-05'])
  const known = [record({ doseNumber: 2, itemKey: '' })]
  expect([hasExistingDose(known, { ...entry, dose: 2 }, ' 狂犬疫苗 '), hasExistingDose(known, entry, '狂犬疫苗')]).toEqual([true, false])
})

it('reminds in time, and never of the past', () => {
  expect([reminderTime(plan), reminderAdvanceDays(plan), autoNextDue(entry, { ...plan, schedule: undefined })]).toEqual([
    '09:00',
    7,
    undefined,
  ])
  const due = (manualNextDue: string) => reminderPreview({ ...entry, manualNextDue }, plan, TODAY)
  expect(due('2024-03-13')).toMatchObject({ text: '2024-03-10 09:00', desc: '提前 7 天提醒 · 目标日期 2024-03-13' })
  expect(due('2024-03-08')).toBeUndefined()
})

it('opens the form for the pet that is due, and names one without a name', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/index?category=deworming' })
  await app.tap('豆包的体外驱虫已逾期')
  expect([app.route(), app.sees('豆包（狗狗）')]).toEqual(['pages/weight/vaccine/create', true])

  app.answer('GET /pets/health-records', () => ({ pets: [{ id: 5, type: '猫猫' }], records: [] }))
  await app.go('/pages/weight/vaccine/index')
  await app.tap('未命名宠物')
  expect(app.seen('未命名宠物的疫苗档案', 'undefined')).toEqual({ 未命名宠物的疫苗档案: true, undefined: false })
})

it('waits with the first step until the book of the pet has filled it in', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const book = app.hold('GET /pets/*/health-records')
  await app.go('/pages/weight/vaccine/create')
  await app.type('项目名称', '猫三联疫苗')
  await app.tap('下一步')
  expect(app.sees('选择宠物并填写本次')).toBe(true)
  book.release()
  await app.settle()
  expect(app.seen('系统建议：5 针', '提醒设置')).toEqual({ '系统建议：5 针': true, 提醒设置: false })
  await app.tap('下一步')
  expect(app.sees('提醒设置')).toBe(true)
})

it('reads the book of the pet again before it goes on without it', async () => {
  const app = await startApp({ signedIn: '艾米' })
  app.answer('GET /pets/*/health-records', () => new Error('offline'))
  await app.go('/pages/weight/vaccine/create')
  await app.type('项目名称', '猫三联疫苗')
  await app.tap('下一步')
  expect(app.seen('请填写正确的针次', '系统建议', '提醒设置')).toEqual({ 请填写正确的针次: true, 系统建议: false, 提醒设置: false })

  app.answer('GET /pets/*/health-records', (_, own) => own())
  await app.tap('下一步')
  expect(app.seen('系统建议：5 针', '提醒设置')).toEqual({ '系统建议：5 针': true, 提醒设置: false })
  await app.tap('下一步')
  expect(app.sees('提醒设置')).toBe(true)
})

it('files what was entered without the book under no plan, also when the book comes after the first step', async () => {
  const app = await startApp({ signedIn: '艾米' })
  app.answer('GET /pets/*/health-records', () => new Error('offline'))
  await app.go('/pages/weight/vaccine/create')
  await app.type('项目名称', '猫白血病疫苗')
  await app.type('请输入本次针次，1 表示首针', '2')
  await app.tap('下一步')
  await app.tap('启用提醒')
  app.answer('GET /pets/*/health-records', (_, own) => own())
  await app.signInAnew('13800000001')
  for (const next of ['下一步', '保存记录']) await app.tap(next)
  expect(app.requests('POST', '/pets/*/health-records')[0]?.body).toMatchObject({ itemName: '猫白血病疫苗', itemKey: null, doseNumber: 2 })
})

async function saveWithoutReminder(app: Awaited<ReturnType<typeof startApp>>, dose: string) {
  await app.go('/pages/weight/vaccine/create')
  await app.type('项目名称', '猫三联疫苗')
  await app.type('请输入本次针次，1 表示首针', dose)
  await app.tap('下一步')
  await app.tap('启用提醒')
  for (const next of ['下一步', '保存记录']) await app.tap(next)
}

it('knows the plan and the recorded doses of what was entered without the book, as soon as the book is there', async () => {
  const app = await startApp({ signedIn: '艾米' })
  for (const call of ['GET', 'POST']) app.answer(`${call} /pets/*/health-records`, () => new Error('offline'))
  await saveWithoutReminder(app, '4')
  const latest = { id: 1, itemKey: 'cat-core', itemName: '妙三多', doseNumber: 4, recordDate: '2025-02-14', nextDueDate: '2026-02-14' }
  app.answer('GET /pets/*/health-records', () => ({
    records: [latest],
    templates: {
      vaccine: [
        { key: 'rabies', name: '狂犬疫苗' },
        { key: 'cat-core', name: '猫三联疫苗' },
      ],
    },
  }))
  await app.tap('保存记录')
  expect([app.sees('第4针已记录'), app.requests('POST', '/pets/*/health-records').length]).toEqual([true, 1])
  for (const back of ['上一步', '上一步']) await app.tap(back)
  await app.type('请输入本次针次，1 表示首针', '5')
  for (const next of ['下一步', '下一步', '保存记录']) await app.tap(next)
  expect(app.requests('POST', '/pets/*/health-records')[1]?.body).toMatchObject({
    itemKey: 'cat-core',
    doseNumber: 5,
    recordDate: '2026-03-10',
  })
})

it.each([
  { when: 'at once' },
  { when: 'after a new sign-in', signsIn: true },
  { when: 'after a look back', taps: ['上一步', '上一步', '下一步', '下一步'] },
])('sends a de-worming whose answer was lost again as it was, $when', async ({ signsIn, taps = [] }) => {
  const app = await startApp({ signedIn: '艾米' })
  app.answer('GET /pets/*/health-records', () => new Error('offline'))
  app.answer('POST /pets/*/health-records', () => new Error('offline'))
  await app.go('/pages/weight/vaccine/create?category=deworming')
  await app.type('项目名称', '体内驱虫')
  await app.tap('下一步')
  await app.type('例如 30，填写后用于计算下一次提醒', '90')
  for (const next of ['下一步', '保存记录']) await app.tap(next)
  app.answer('GET /pets/*/health-records', (_, own) => own())
  if (signsIn) await app.signInAnew('13800000001')
  for (const text of taps) await app.tap(text)
  await app.tap('保存记录')
  const [first, second] = app.requests('POST', '/pets/*/health-records')
  expect(second?.body).toEqual(first?.body)
})

it('takes a dose that was recorded without an answer for its own', async () => {
  const app = await startApp({ signedIn: '艾米' })
  app.answer('GET /pets/*/health-records', () => new Error('offline'))
  app.answer('POST /pets/*/health-records', async (_, own) => {
    await own()
    return new Error('offline')
  })
  await saveWithoutReminder(app, '9')
  for (const call of ['GET', 'POST']) app.answer(`${call} /pets/*/health-records`, (_, own) => own())
  await app.tap('保存记录')
  expect(app.sees('记录已保存')).toBe(true)
  const { call } = await import('../../../../test/backend')
  const [tried] = app.requests('POST', '/pets/*/health-records')
  const { data } = await call<{ records: { doseNumber?: number }[] }>('艾米', 'GET', tried!.path)
  expect(data.records.filter(({ doseNumber }) => doseNumber === 9)).toHaveLength(1)
})

it.each(['狂犬疫苗', '狂犬疫苗 瑞比克'])('takes "%s" for the plan of that name, and keeps the day', async itemName => {
  const app = await startApp({ signedIn: '艾米' })
  const latest = { id: 1, itemKey: 'rabies', itemName: '狂犬疫苗', category: 'vaccine', doseNumber: 2, recordDate: '2025-01-10' }
  app.answer('GET /pets/*/health-records', async (_, own) => {
    const { data } = await (await own()).json()
    return { ...data, records: [latest] }
  })
  await app.go('/pages/weight/vaccine/create')
  await app.type('项目名称', itemName)
  for (const next of ['下一步', '下一步', '保存记录']) await app.tap(next)
  const sent = { itemName, itemKey: 'rabies', doseNumber: 3, recordDate: '2026-03-10' }
  expect(app.requests('POST', '/pets/*/health-records')[0]?.body).toMatchObject(sent)
})

it('leaves a brand under the plan that is shown, also when a name has chosen it', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/create' })
  for (const name of ['狂犬疫苗', '瑞比克']) await app.type('项目名称', name)
  expect(app.sees('狂犬疫苗')).toBe(true)
  for (const next of ['下一步', '下一步', '保存记录']) await app.tap(next)
  expect(app.requests('POST', '/pets/*/health-records')[0]?.body).toMatchObject({ itemName: '瑞比克', itemKey: 'rabies' })
})

it('keeps the day that was picked while the book was on its way', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const book = app.hold('GET /pets/*/health-records')
  await app.go('/pages/weight/vaccine/create')
  app.phone.pickers.date = async () => '2026-02-14'
  await app.tap('2026-03-10')
  book.release()
  await app.settle()
  expect(app.seen('系统建议：5 针', '2026-02-14')).toEqual({ '系统建议：5 针': true, '2026-02-14': true })
})

it('shows the whole book to somebody who came from a rabbit', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/index?petId=1015' })
  expect(app.seen('全部宠物 · 共 8 条记录', '豆包的狂犬疫苗即将到期')).toEqual({
    '全部宠物 · 共 8 条记录': true,
    豆包的狂犬疫苗即将到期: true,
  })
  await app.tap('驱虫')
  await app.tap('豆包')
  expect(app.seen('豆包的驱虫档案', '体外驱虫已逾期')).toEqual({ 豆包的驱虫档案: true, 体外驱虫已逾期: true })
})

it('records a vaccination in three steps', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/create' })
  await app.type('请输入本次针次，1 表示首针', '4')
  await app.tap('下一步')
  expect(app.sees('第4针已记录')).toBe(true)
  await app.type('请输入本次针次，1 表示首针', '5')
  await app.tap('下一步')
  await app.tap('下一步')
  await app.type('机构', '阿泽动物医院')
  await app.tap('保存记录')
  expect(app.requests('POST', '/pets/*/health-records')[0]?.body).toEqual({
    category: 'vaccine',
    itemName: '猫三联疫苗',
    recordDate: '2026-03-10',
    itemKey: 'cat-core',
    hospital: '阿泽动物医院',
    enableReminder: true,
    reminderTime: '09:30',
    reminderAdvanceDays: 3,
    nextDueDate: '2027-03-10',
    nextIntervalDays: 365,
    doseNumber: 5,
    totalDoses: 3,
  })
  expect(app.seen('提醒将从 2027-03-07 开始', '保存中')).toEqual({ '提醒将从 2027-03-07 开始': true, 保存中: false })
  expect([...document.querySelectorAll('button')].find(button => button.textContent?.trim() === '保存记录')?.disabled).toBe(true)
  await app.tap('我知道了')
  await app.wait(400)
  expect([app.route(), app.sees('全部宠物 · 共 9 条记录')]).toEqual(['pages/weight/vaccine/index', true])
})

it('knows a newer record of an item by its day, however the backend writes it', () => {
  const entry: HealthEntry = {
    category: 'vaccine',
    recordDate: '2025-04-01',
    dose: 1,
    reminderEnabled: true,
    interval: '',
    manualNextDue: '',
  }
  const days = ['2026-03-10', '2026-03-10 08:00:00', '2025-04-01T04:00:00Z', '2025-03-10 08:00:00']
  expect(days.map(recordDate => isOutdated([record({ doseNumber: 2, recordDate, itemKey: '' })], entry, '狂犬疫苗'))).toEqual([
    true,
    true,
    true,
    false,
  ])
})

it('promises no reminder for a record that a newer one outdates', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/create' })
  await app.type('请输入本次针次，1 表示首针', '5')
  app.phone.pickers.date = async () => '2025-04-01'
  await app.tap('2026-03-10')
  await app.tap('下一步')
  await app.tap('下一步')
  await app.tap('保存记录')
  expect(app.seen('记录已保存', '提醒已安排')).toEqual({ 记录已保存: true, 提醒已安排: false })
})

it('saves nothing on a double tap that opens the last step', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/create' })
  await app.type('请输入本次针次，1 表示首针', '5')
  await app.tap('下一步')
  await app.tapTwice('下一步', '保存记录')
  expect(app.requests('POST', '/pets/*/health-records')).toEqual([])
})

it('leads nobody away who left before the reminder was read', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/index' })
  await app.go('/pages/weight/vaccine/index')
  await app.go('/pages/weight/vaccine/create')
  await app.type('请输入本次针次，1 表示首针', '5')
  await app.tap('下一步')
  await app.tap('下一步')
  await app.tap('保存记录')
  await app.back()
  await app.wait(400)
  expect([app.route(), app.sees('全部宠物 · 共 9 条记录')]).toEqual(['pages/weight/vaccine/index', true])
})

it('offers the plans once they are there, however early and often they are tapped', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/index' })
  const { arrived, release } = app.hold('GET /pets/*/health-records')
  await app.go('/pages/weight/vaccine/create')
  await arrived
  await app.tap('推荐计划：选择推荐计划或自定义')
  await app.tap('推荐计划：选择推荐计划或自定义')
  expect(app.sees('当前分类暂无推荐计划')).toBe(false)
  release()
  await app.settle()
  await app.tap('狂犬疫苗')
  await app.wait(400)
  expect((app.find('项目名称', 'input') as HTMLInputElement).value).toBe('狂犬疫苗')
  expect(() => app.find('取消', 'button')).toThrow('is not on the screen')
})

it('waits for the first cat of somebody who has none', async () => {
  const app = await startApp({ signedIn: '小满', open: '/pages/weight/vaccine/create' })
  expect(app.seen('请先添加猫咪或狗狗', '暂无可用宠物')).toEqual({ 请先添加猫咪或狗狗: true, 暂无可用宠物: true })
  app.answer('GET /pets', () => ({ pets: [{ id: 1000, name: '汤圆', type: '猫猫' }] }))
  app.answer('GET /pets/*/health-records', () => ({ records: [], templates: {} }))
  await app.tap('宠物：暂无可用宠物')
  await app.tap('汤圆', '[role="dialog"] button')
  await app.wait(400)
  await app.type('项目名称', '猫三联')
  await app.tap('下一步')
  expect(app.sees('提醒设置')).toBe(true)
})

it('selects its pet again after a new sign-in, also without plans, and says nothing', async () => {
  const records = [{ id: 1, petId: 1006, itemName: '狂犬疫苗', category: 'vaccine', recordDate: '2026-01-10' }]
  const app = await startApp({
    signedIn: '艾米',
    open: '/pages/weight/vaccine/create?petId=1006',
    answers: { 'GET /pets/*/health-records': () => ({ records, templates: {} }) },
  })
  await app.signInAnew('13800000001')
  const { useAuthStore } = await import('@/stores/auth')
  expect({ ...app.seen('已切换到当前宠物'), selected: useAuthStore().selectedPetId }).toEqual({ 已切换到当前宠物: false, selected: 1006 })
})

it('asks for a pet when its own was removed before a new sign-in', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/create?petId=1006' })
  app.answer('GET /pets', async (_, own) => {
    const { data } = await (await own()).json()
    return { ...data, pets: data.pets.filter(({ id }: { id: number }) => id !== 1006) }
  })
  await app.signInAnew('13800000001')
  await app.tap('下一步')
  expect(app.seen('请选择宠物', '提醒设置')).toEqual({ 请选择宠物: true, 提醒设置: false })
})

it('records a de-worming for the pet of the open book, as it was typed', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/index?category=deworming' })
  await app.tap('豆包')
  await app.tap('＋ 为豆包记录驱虫')
  app.phone.pickers.date = async () => '2026-03-08'
  await app.tap('接种日期：2026-03-10')
  await app.tap('推荐计划：体外驱虫')
  await app.tap('体内驱虫')
  await app.wait(400)
  await app.type('项目名称', '拜宠清')
  await app.tap('下一步')
  const interval = '例如 30，填写后用于计算下一次提醒'
  await app.type(interval, '0')
  await app.tap('下一步')
  expect(app.sees('请填写有效的提醒间隔天数')).toBe(true)
  await app.type(interval, '45')
  await app.tap('下一步')
  await app.type('备注', '半片')
  await app.tap('保存记录')
  const { petNamed } = await import('../../../../backend/health/owners')
  const [sent] = app.requests('POST', '/pets/*/health-records')
  expect([sent?.path, sent?.body]).toEqual([
    `/pets/${petNamed('豆包').id}/health-records`,
    {
      category: 'deworming',
      itemName: '拜宠清',
      recordDate: '2026-03-08',
      itemKey: 'inner',
      notes: '半片',
      enableReminder: true,
      reminderTime: '20:00',
      reminderAdvanceDays: 1,
      nextDueDate: '2026-04-22',
      nextIntervalDays: 45,
    },
  ])
})

it('takes nothing of one pet over to the next', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/user/index' })
  const { petNamed } = await import('../../../../backend/health/owners')
  const [bean, milkTea] = [petNamed('豆包').id, petNamed('奶茶').id]
  await app.go(`/pages/weight/vaccine/create?petId=${bean}`)
  await app.tap('推荐计划：犬四联疫苗')
  await app.tap('狂犬疫苗')
  await app.wait(400)
  await app.type('请输入本次针次，1 表示首针', '0')
  await app.tap('下一步')
  expect(app.sees('请填写正确的针次')).toBe(true)
  await app.type('请输入本次针次，1 表示首针', '9')
  await app.tap('下一步')
  app.phone.pickers.date = async () => '2026-09-01'
  await app.tap('下次疫苗时间：2027-03-10')
  await app.tap('下一步')
  app.answer('POST /pets/*/health-records', () => new Error('offline'))
  await app.tap('保存记录')
  await app.tap('上一步')
  await app.tap('上一步')
  await app.tap('宠物：豆包（狗狗）')
  await app.tap('奶茶', '[role="dialog"] button')
  await app.wait(400)
  for (const next of ['下一步', '下一步', '保存记录']) await app.tap(next)

  const vaccine = { category: 'vaccine', recordDate: '2026-03-10', enableReminder: true, reminderTime: '09:30', reminderAdvanceDays: 3 }
  expect(app.requests('POST', '/pets/*/health-records').map(({ path, body }) => [path, body])).toEqual([
    [
      `/pets/${bean}/health-records`,
      {
        ...vaccine,
        itemName: '狂犬疫苗',
        itemKey: 'rabies',
        doseNumber: 9,
        totalDoses: 1,
        nextDueDate: '2026-09-01',
        nextIntervalDays: 175,
      },
    ],
    [
      `/pets/${milkTea}/health-records`,
      {
        ...vaccine,
        itemName: '猫三联疫苗',
        itemKey: 'cat-core',
        doseNumber: 5,
        totalDoses: 3,
        nextDueDate: '2027-03-10',
        nextIntervalDays: 365,
      },
    ],
  ])
})

it('keeps what was typed before the book was there, and asks for no reminder that isn’t wanted', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const book = app.hold('GET /pets/*/health-records')
  await app.go('/pages/weight/vaccine/create')
  await app.type('项目名称', '妙三多')
  await app.type('请输入本次针次，1 表示首针', '7')
  book.release()
  await app.settle()
  await app.tap('下一步')
  await app.tap('启用提醒')
  await app.tap('下一步')
  await app.tap('保存记录')
  expect(app.requests('POST', '/pets/*/health-records')[0]?.body).toEqual({
    category: 'vaccine',
    itemName: '妙三多',
    recordDate: '2026-03-10',
    itemKey: 'cat-core',
    enableReminder: false,
    doseNumber: 7,
    totalDoses: 3,
  })
})

it('keeps what was typed before the book was there under the plan of that name', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const book = app.hold('GET /pets/*/health-records')
  await app.go('/pages/weight/vaccine/create?category=deworming')
  await app.type('项目名称', '体内驱虫')
  book.release()
  await app.settle()
  for (const next of ['下一步', '下一步', '保存记录']) await app.tap(next)
  expect(app.requests('POST', '/pets/*/health-records')[0]?.body).toMatchObject({ itemName: '体内驱虫', itemKey: 'inner' })
})

it('fills the form in from the book of the chosen pet, whichever comes last', async () => {
  const app = await startApp({ signedIn: '艾米' })
  const { petNamed } = await import('../../../../backend/health/owners')
  const bean = petNamed('豆包').id
  const book = app.hold(`GET /pets/${bean}/health-records`)
  await app.go(`/pages/weight/vaccine/create?petId=${bean}`)
  await app.tap('宠物：豆包（狗狗）')
  await app.tap('奶茶', '[role="dialog"] button')
  await app.wait(400)
  book.release()
  await app.settle()
  expect(app.seen('猫三联疫苗', '犬四联疫苗', '系统建议：5 针')).toEqual({
    猫三联疫苗: true,
    犬四联疫苗: false,
    '系统建议：5 针': true,
  })
})

it('shows of the chosen pet only its own records of the category, whatever comes late', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/index?category=deworming' })
  const { petNamed } = await import('../../../../backend/health/owners')
  const bean = app.hold(`GET /pets/${petNamed('豆包').id}/health-records`)
  await app.tap('豆包')
  await app.tap('奶茶')
  bean.release()
  await app.settle()
  expect(app.seen('奶茶的驱虫档案', '驱虫记录1 条', '体内驱虫', '体外驱虫')).toEqual({
    奶茶的驱虫档案: true,
    '驱虫记录1 条': true,
    体内驱虫: true,
    体外驱虫: false,
  })
})

it('deletes the record that was pressed, and lets go of one that is gone already', async () => {
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/index?category=deworming' })
  const cards = () => [...document.querySelectorAll<HTMLElement>('article.record')]
  const items = () => cards().map(card => card.querySelector('h3')?.textContent)
  const remove = async (index: number) => {
    cards()[index]!.dispatchEvent(new Event('contextmenu', { cancelable: true }))
    await app.settle()
    await app.tap('删除记录')
    await app.wait(400)
    await app.tap('删除')
    await app.wait(400)
  }
  expect(items()).toEqual(['体外驱虫', '体内驱虫', '体外驱虫'])
  await remove(1)
  expect(items()).toEqual(['体外驱虫', '体外驱虫'])

  const { call } = await import('../../../../test/backend')
  const { data } = await call<{ records: { id: number; petId: number }[] }>('艾米', 'GET', '/pets/health-records?category=deworming')
  const [, last] = data.records
  await call('艾米', 'DELETE', `/pets/${last!.petId}/health-records/${last!.id}`)
  await remove(1)
  expect(items()).toEqual(['体外驱虫'])
})

it('leads on from a failure, to what is planned, and to a first pet', async () => {
  const answers = { 'GET /pets/health-records': () => new Error('offline') }
  const app = await startApp({ signedIn: '艾米', open: '/pages/weight/vaccine/index', answers })
  app.answer('GET /pets/health-records', (_, own) => own())
  await app.tap('重新加载')
  await app.tap('豆包的狂犬疫苗即将到期')
  expect(app.route()).toBe('pages/weight/reminder-list')

  app.answer('GET /pets/health-records', () => ({ pets: [], records: [] }))
  await app.go('/pages/weight/vaccine/index')
  await app.tap('去添加宠物')
  expect(app.route()).toBe('pages/pet/add')
})
