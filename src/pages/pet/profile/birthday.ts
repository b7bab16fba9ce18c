import { now } from '@/phone'
import { formatTime } from '@/utils/dates'
import { deriveBirthPrecision, type BirthPrecision } from '@/utils/pet/profile'

/** A birthday as exactly as it is remembered. */
export interface Birthday {
  /** YYYY-MM-DD, or empty; one known only to the year or month is its first day. */
  date: string
  precision: BirthPrecision | ''
  /** The user said so, other than one who hasn't chosen yet. */
  forgotten?: boolean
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
const FORGOTTEN = '不记得啦'
/** How many parts of the date are known. */
const KNOWN: Record<BirthPrecision, number> = { year: 1, month: 2, day: 3 }

const upTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1)

const remembered = (precision: BirthPrecision, year: number, month = 1, day = 1): Birthday => ({
  date: formatTime(new Date(year, month - 1, day), 'YYYY-MM-DD'),
  precision,
})

/** A pet's birthday as it was stored; a text that begins with no date counts as none. */
export function storedBirthday(text = '', precision?: BirthPrecision): Birthday {
  const date = /^\d{4}-\d{2}-\d{2}/.exec(text)?.[0] ?? ''
  return { date, precision: date && (precision || deriveBirthPrecision(date)) }
}

/** "2020 年 5 月 7 日", or as much of it as there is. */
const dateInWords = (...parts: number[]) => parts.map((part, index) => `${part} ${'年月日'[index]}`).join(' ')

export function birthDisplayValue({ date, precision, forgotten }: Birthday): string {
  if (!precision) return forgotten ? FORGOTTEN : ''
  return dateInWords(...date.split('-').map(Number).slice(0, KNOWN[precision]))
}

export function birthStageTitle({ year, month }: BirthStage): string {
  if (!year) return '选择生日'
  return month ? `${dateInWords(year, month)} · 选择日期` : `${dateInWords(year)} · 选择月份`
}

/** First the year, then the month, then the day; each can be the last that is remembered. Nothing lies in the future. */
export function birthRows({ year, month }: BirthStage, { date, precision, forgotten }: Birthday): BirthRow[] {
  const today = new Date(now())
  const [birthYear, birthMonth, birthDay] = date.split('-').map(Number)
  if (!year) {
    const years = upTo(YEARS_BACK + 1).map(nth => today.getFullYear() + 1 - nth)
    return [
      ...years.map((one): BirthRow => ({ label: dateInWords(one), checked: one === birthYear, stage: { year: one } })),
      { label: FORGOTTEN, checked: forgotten, birthday: { date: '', precision: '', forgotten: true } },
    ]
  }

  const isBirthYear = year === birthYear
  const isThisYear = year === today.getFullYear()
  if (!month) {
    return [
      { label: '重新选择年份', back: true, stage: {} },
      { label: '只记得年份', checked: isBirthYear && precision === 'year', birthday: remembered('year', year) },
      ...upTo(isThisYear ? today.getMonth() + 1 : 12).map((one): BirthRow => ({
        label: `${one} 月`,
        checked: isBirthYear && precision !== 'year' && one === birthMonth,
        stage: { year, month: one },
      })),
    ]
  }

  const isBirthMonth = isBirthYear && month === birthMonth
  const isThisMonth = isThisYear && month === today.getMonth() + 1
  return [
    { label: '重新选择月份', back: true, stage: { year } },
    { label: '只记得年月', checked: isBirthMonth && precision === 'month', birthday: remembered('month', year, month) },
    ...upTo(isThisMonth ? today.getDate() : new Date(year, month, 0).getDate()).map((one): BirthRow => ({
      label: `${one} 日`,
      checked: isBirthMonth && precision === 'day' && one === birthDay,
      birthday: remembered('day', year, month, one),
    })),
  ]
}
