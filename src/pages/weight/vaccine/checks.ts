import { numberOf } from '@/utils/numbers'
import { formatDateKey, parseDateKey, today } from '../days'
import type { HealthRecord, HealthRecordTemplate } from './records'
import { chosenNextDue, hasExistingDose, type HealthEntry } from './templates'

interface Checked {
  entry: HealthEntry
  hasPet: boolean
  itemName: string
  template?: HealthRecordTemplate
  records: readonly HealthRecord[]
}

const warning = (title: string) => ({ title, type: 'warning' })
const info = (title: string) => ({ title, type: 'info' })

/** What keeps the form from going on after a step, as it is told. What was right before may be wrong by a book that came late. */
export const checkStep = (step: number, checked: Checked) =>
  checkBasics(checked) ?? (step > 1 && checked.entry.reminderEnabled ? checkReminder(checked) : undefined)

function checkBasics({ entry, hasPet, itemName, template, records }: Checked) {
  const { category, recordDate, dose } = entry
  if (!hasPet) return warning('请先选择宠物')
  if (!itemName.trim()) return warning('请填写记录项目')
  if (!parseDateKey(recordDate)) return warning('请选择记录日期')
  if (recordDate > today()) return warning('记录日期不能晚于今天')
  if (category !== 'vaccine') return undefined
  if (!dose) return warning('请填写正确的针次')
  return hasExistingDose(records, entry, itemName, template) ? info(`第${dose}针已记录`) : undefined
}

function checkReminder({ entry, template }: Checked) {
  if (entry.category !== 'vaccine') {
    const days = numberOf(entry.interval) ?? 0
    return days > 0 && Number.isInteger(days) ? undefined : warning('请填写有效的提醒间隔天数')
  }
  const due = chosenNextDue(entry, template)
  if (!due) return warning('请选择下次疫苗时间或一键使用推荐时间')
  return formatDateKey(due.date) > entry.recordDate ? undefined : info('下次疫苗时间需晚于本次接种日期')
}
