import type {
  ExpenseCategoryKey,
  ExpenseMonthSummary,
  ExpenseOverview,
  ExpensePet,
  ExpenseRecord,
} from '../../src/pages/weight/bill-list/expenses'
import type { ExpenseSummary } from '../../src/pages/weight/hub/summaries'
import { area, bodyOf, caller, idOf, momentOf, notFound, numberOf, ok, oneOf, recordPageOf, refuse, signedIn, textOf } from '../http'
import { petOf, petsOf, type Pet } from '../pet/pets'
import { dayBefore, today, wallClock } from '../times'
import { newId, petNamed } from './owners'

type Expense = ExpenseRecord & { category: ExpenseCategoryKey }

const CATEGORIES: ExpenseCategoryKey[] = ['food', 'medical', 'daily', 'gear', 'service', 'other']

type Row = [day: number, pet: string, amount: number, category: ExpenseCategoryKey, subcategory?: string, note?: string]

const EVERY_MONTH: Row[] = [
  [2, '奶茶', 189, 'food', '主粮', '低脂猫粮 2kg'],
  [3, '小灰', 62.9, 'daily', '猫砂'],
  [5, '豆包', 238, 'food', '主粮'],
  [11, '豆包', 88, 'service', '美容洗澡'],
  [19, '小灰', 46.5, 'food', '罐头湿粮'],
]
const THIS_MONTH: Row[] = [
  ...EVERY_MONTH,
  [4, '奶茶', 36, 'food', '鲜食', '鸡胸肉，两份减脂餐'],
  [6, '豆包', 260, 'medical', '检查', '年度体检'],
  [8, '豆包', 320, 'medical', '看病', '桂花的检查费，先记在豆包名下'],
  [9, '奶茶', 59.9, 'gear', '餐具', '慢食碗。它用爪子捞'],
  [10, '小灰', 29.9, 'daily', '除臭'],
  [12, '小灰', 499, 'gear', '爬架', '三只抢最高那层'],
  [14, '豆包', 45, 'food', '零食'],
  [15, '奶茶', 120, 'service', '上门喂养', '出差两天，老陈来喂'],
  [17, '豆包', 39, 'daily', '清洁用品'],
  [20, '豆包', 20, 'other', '证件', '狗证年检'],
  [22, '奶茶', 18.8, 'gear', '玩具', '又一根逗猫棒'],
  [24, '小灰', 128, 'other', '保险'],
  [26, '豆包', 68, 'medical', '药品'],
]

const monthBefore = (months: number): string => {
  const [year = 0, month = 1] = today().split('-').map(Number)
  return new Date(Date.UTC(year, month - 1 - months, 15)).toISOString().slice(0, 7)
}

/** The days of a month that has only begun move together, so that no bill lies ahead. */
function sample([day, petName, amount, category, subcategory, note = '']: Row, months: number): Expense {
  const reached = Number(today().slice(8))
  const shown = months ? day : Math.max(1, Math.ceil((day * (reached - 1)) / 28))
  const recordedAt = `${monthBefore(months)}-${String(shown).padStart(2, '0')}T${months || shown < reached ? '18:20' : '00:00'}`
  return {
    id: newId(),
    petId: petNamed(petName).id,
    amount,
    category,
    subcategory,
    note,
    recordedAt: new Date(momentOf(recordedAt, '时间')).toISOString(),
  }
}

const expenses: Expense[] = [
  ...THIS_MONTH.map(row => sample(row, 0)),
  ...[1, 2, 3, 4, 5, 6].flatMap(months => EVERY_MONTH.map(row => sample(row, months))),
  sample([16, '豆包', 98, 'medical', '驱虫'], 1),
  sample([21, '面包', 66, 'food', '零食', '给豆包也带了一份'], 1),
  sample([7, '面包', 215, 'food', '主粮'], 0),
]

const newestFirst = (list: Expense[]) => list.toSorted((one, other) => other.recordedAt.localeCompare(one.recordedAt) || other.id - one.id)
const sum = (list: Expense[]) => Math.round(list.reduce((total, { amount }) => total + amount * 100, 0)) / 100
const monthOf = ({ recordedAt }: Expense) => wallClock(new Date(recordedAt).getTime()).slice(0, 7)

const byCategory = (list: Expense[]) =>
  Object.fromEntries(
    CATEGORIES.map(key => [key, sum(list.filter(({ category }) => category === key))] as const).filter(([, amount]) => amount > 0),
  )

const petFields = ({ id, name, avatar, type }: Pet): ExpensePet => ({ id, name, avatar, type })

function summaryOf(list: Expense[], pets: Pet[]): ExpenseMonthSummary {
  const oneTime = list.filter(({ category }) => category === 'gear')
  return {
    totalAmount: sum(list),
    dailyAmount: sum(list.filter(expense => !oneTime.includes(expense))),
    oneTimeAmount: sum(oneTime),
    totalRecords: list.length,
    categoryBreakdown: byCategory(list),
    petBreakdown: pets
      .map(pet => {
        const own = list.filter(({ petId }) => petId === pet.id)
        const { id: petId, ...fields } = petFields(pet)
        return { petId, ...fields, amount: sum(own), count: own.length }
      })
      .filter(({ count }) => count),
  }
}

export const expenseRecords = area()

expenseRecords.get('/pets/expenses/overview', signedIn, call => {
  const pets = petsOf(caller(call))
  const month = call.req.query('month') || today().slice(0, 7)
  const inMonth = newestFirst(expenses.filter(expense => pets.some(({ id }) => id === expense.petId) && monthOf(expense) === month))
  const { items: records, pagination } = recordPageOf(call, inMonth)
  return ok<ExpenseOverview>(call, { records, pets: pets.map(petFields), summary: summaryOf(inMonth, pets), pagination })
})

/** What the health hub shows of one pet's bills. */
expenseRecords.get('/pets/:id/expenses', signedIn, call => {
  const pet = petOf(call)
  const own = newestFirst(expenses.filter(({ petId }) => petId === pet.id))
  const { items: records, pagination } = recordPageOf(call, own)
  const summary = {
    totalAmount: sum(own),
    monthlyAmount: sum(own.filter(expense => monthOf(expense) === dayBefore(0).slice(0, 7))),
    latestAmount: own[0]?.amount,
    latestCategory: own[0]?.category,
    latestRecordedAt: own[0]?.recordedAt,
    totalRecords: own.length,
    categoryBreakdown: byCategory(own),
  }
  return ok<{ records: ExpenseRecord[]; pagination: object; summary: ExpenseSummary }>(call, { records, pagination, summary })
})

expenseRecords.post('/pets/:id/expenses', signedIn, async call => {
  const pet = petOf(call)
  const { amount, category, subcategory, note, recorded_at } = await bodyOf(call)
  const sent = Math.round(numberOf(amount, { name: '金额', max: 100_000 }) * 100) / 100
  if (sent <= 0) refuse(400, 'INVALID_INPUT', '请填写金额')
  expenses.push({
    id: newId(),
    petId: pet.id,
    amount: sent,
    category: oneOf(category, CATEGORIES, '分类'),
    subcategory: textOf(subcategory, { name: '分类', max: 20 }) || undefined,
    note: textOf(note, { name: '备注', max: 30 }),
    recordedAt: new Date(momentOf(recorded_at, '日期')).toISOString(),
  })
  return ok(call)
})

expenseRecords.delete('/pets/:id/expenses/:expense', signedIn, call => {
  const pet = petOf(call)
  const id = idOf(call.req.param('expense'))
  const index = expenses.findIndex(expense => expense.id === id && expense.petId === pet.id)
  if (index < 0) notFound('这笔账单已经不在了')
  expenses.splice(index, 1)
  return ok(call)
})
