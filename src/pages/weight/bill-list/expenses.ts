import type { RecordPagination } from '../paging'

export const expenseCategories = [
  {
    key: 'food',
    name: '饮食',
    color: '#FF8A3D',
    bg: '#FFEFE0',
    icon: 'expense/food',
    subs: ['主粮', '罐头湿粮', '零食', '营养品', '鲜食'],
  },
  {
    key: 'medical',
    name: '医疗',
    color: '#FF5A5F',
    bg: '#FFE5E6',
    icon: 'expense/medical',
    subs: ['疫苗', '驱虫', '看病', '检查', '手术', '药品'],
  },
  { key: 'daily', name: '日用', color: '#34C759', bg: '#E4F5EC', icon: 'expense/daily', subs: ['猫砂', '尿垫', '清洁用品', '除臭'] },
  {
    key: 'gear',
    name: '装备',
    color: '#5B8DEF',
    bg: '#E9EDFF',
    icon: 'expense/gear',
    subs: ['窝笼', '爬架', '牵引', '餐具', '玩具', '服饰'],
  },
  {
    key: 'service',
    name: '服务',
    color: '#B06BE8',
    bg: '#F3E9FF',
    icon: 'expense/service',
    subs: ['美容洗澡', '寄养', '上门喂养', '训练', '打车托运'],
  },
  { key: 'other', name: '其他', color: '#8E8E93', bg: '#EDEDF0', icon: 'expense/other', subs: ['证件', '保险', '杂项'] },
] as const

export type ExpenseCategory = (typeof expenseCategories)[number]
export type ExpenseCategoryKey = ExpenseCategory['key']

/** What is bought once; everything else is daily spending. */
export const ONE_TIME: ExpenseCategoryKey = 'gear'

export const getCategory = (key: string | undefined): ExpenseCategory =>
  expenseCategories.find(category => category.key === key) ?? expenseCategories.at(-1)!

export interface ExpenseRecord {
  id: number
  petId: number
  amount: number
  category: string
  subcategory?: string
  note?: string
  recordedAt: string
}

export interface ExpensePet {
  id: number
  name: string
  avatar?: string
  type?: string
}

export interface PetSpending {
  petId: number
  name: string
  avatar?: string
  type?: string
  amount: number
  count: number
}

/** What the whole month comes to, whatever has been loaded of it. */
export interface ExpenseMonthSummary {
  totalAmount: number
  dailyAmount: number
  oneTimeAmount: number
  totalRecords: number
  categoryBreakdown: Partial<Record<string, number>>
  petBreakdown: PetSpending[]
}

export interface ExpenseOverview {
  records?: ExpenseRecord[]
  pets?: ExpensePet[]
  summary?: Partial<ExpenseMonthSummary>
  pagination?: Partial<RecordPagination>
}
