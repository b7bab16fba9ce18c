import { now } from '@/phone'
import { deriveBirthPrecision, type BirthPrecision } from '@/utils/pet-profile'

/** A birthday as it is remembered: to the year, the month, the day, or not at all. */
export interface Birthday {
  /** YYYY-MM-DD, or empty. */
  date: string
  precision: BirthPrecision | ''
  /** What was chosen last, in words. */
  label: string
}

/** What has been chosen on the way to a birthday. */
export interface BirthStage {
  year?: number
  month?: number
}

export interface BirthRow {
  label: string
  checked?: boolean
  back?: boolean
  /** Leads to another stage, or is the birthday. */
  stage?: BirthStage
  birthday?: Birthday
}

const YEARS_BACK = 20
const FORGOTTEN: Birthday = { date: '', precision: '', label: '不记得啦' }

const dateText = (year: number, month = 1, day = 1) => `${year}-${String(month).padStart(2, '0')}-${String(day).padStart(2, '0')}`
const upTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1)

const partsOf = ({ date }: Birthday) => (date ? (date.split('-').map(Number) as [number, number, number]) : [])
const precisionOf = ({ date, precision }: Birthday) => precision || deriveBirthPrecision(date)

export const formatYear = (year: number) => `${year} 年`
export const formatMonth = (year: number, month: number) => `${year} 年 ${month} 月`
export const formatDay = (year: number, month: number, day: number) => `${year} 年 ${month} 月 ${day} 日`

export function birthDisplayValue(birthday: Birthday): string {
  const [year, month, day] = partsOf(birthday)
  if (birthday.label) return birthday.label
  if (!year) return ''
  const precision = precisionOf(birthday)
  if (precision === 'day' && month && day) return formatDay(year, month, day)
  return precision === 'month' && month ? formatMonth(year, month) : formatYear(year)
}

export function birthStageTitle({ year, month }: BirthStage): string {
  if (!year) return '选择生日'
  return month ? `${formatMonth(year, month)} · 选择日期` : `${formatYear(year)} · 选择月份`
}

/** First the year, then the month, then the day; each can be the last that is remembered. Nothing lies in the future. */
export function birthRows({ year, month }: BirthStage, current: Birthday): BirthRow[] {
  const today = new Date(now())
  const [birthYear, birthMonth, birthDay] = partsOf(current)
  const precision = precisionOf(current)
  if (!year) {
    const thisYear = today.getFullYear()
    const years = Array.from({ length: YEARS_BACK + 1 }, (_, back) => thisYear - back)
    return [
      ...years.map((one): BirthRow => ({ label: formatYear(one), checked: one === birthYear, stage: { year: one } })),
      { label: FORGOTTEN.label, checked: !current.date && current.label === FORGOTTEN.label, birthday: FORGOTTEN },
    ]
  }

  const isThisYear = year === today.getFullYear()
  if (!month) {
    const monthKnown = precision !== '' && precision !== 'year'
    const isBirthYear = year === birthYear
    return [
      { label: '重新选择年份', back: true, stage: {} },
      {
        label: '只记得年份',
        checked: isBirthYear && !monthKnown,
        birthday: { date: dateText(year), precision: 'year', label: formatYear(year) },
      },
      ...upTo(isThisYear ? today.getMonth() + 1 : 12).map((one): BirthRow => ({
        label: `${one} 月`,
        checked: isBirthYear && monthKnown && one === birthMonth,
        stage: { year, month: one },
      })),
    ]
  }

  const isBirthMonth = year === birthYear && month === birthMonth
  const isThisMonth = isThisYear && month === today.getMonth() + 1
  return [
    { label: '重新选择月份', back: true, stage: { year } },
    {
      label: '只记得年月',
      checked: isBirthMonth && precision === 'month',
      birthday: { date: dateText(year, month), precision: 'month', label: formatMonth(year, month) },
    },
    ...upTo(isThisMonth ? today.getDate() : new Date(year, month, 0).getDate()).map((one): BirthRow => ({
      label: `${one} 日`,
      checked: isBirthMonth && precision === 'day' && one === birthDay,
      birthday: { date: dateText(year, month, one), precision: 'day', label: formatDay(year, month, one) },
    })),
  ]
}
