import { now } from '@/phone'
import { formatTime } from '@/utils/dates'

import { daysFromToday, parseDateKey } from '../days'
import {
  compareHealthRecords,
  describePetSpecies,
  HEALTH_RECORD_KIND_LABELS,
  type HealthCategory,
  type HealthPet,
  type HealthRecord,
} from './records'

type Tone = 'muted' | 'expired' | 'warning' | 'normal'

const ALERT = 'health-record-alert'
const CLOCK = 'health-record-clock'

export const formatDateOnly = (text: string) => formatTime(parseDateKey(text), 'YYYY-MM-DD') || '暂无'
const formatLongDate = (text: string) => formatTime(parseDateKey(text), 'YYYY年M月D日') || '日期待定'

interface DueStatus {
  tone: Tone
  text: string
  /** Due within a week, or late. */
  isUrgent: boolean
  /** Within a month. */
  isSoon: boolean
}

export function describeDueStatus(date: string, from: number = now()): DueStatus {
  const day = parseDateKey(date)
  if (!day) return { tone: 'muted', text: '待安排', isUrgent: false, isSoon: false }
  const days = daysFromToday(day, from)
  if (days < 0) return { tone: 'expired', text: `已过${-days}天`, isUrgent: true, isSoon: true }
  if (days === 0) return { tone: 'expired', text: '今天', isUrgent: true, isSoon: true }
  if (days > 30) return { tone: 'normal', text: '正常', isUrgent: false, isSoon: false }
  return { tone: 'warning', text: `${days}天后`, isUrgent: days <= 7, isSoon: true }
}

const seriesOf = ({ petId, category, itemKey, itemName }: HealthRecord) => `${petId}:${category}:${itemKey || itemName}`

/** Of each item the newest record. */
export function getActionableRecords(records: readonly HealthRecord[]): HealthRecord[] {
  const seen = new Set<string>()
  return records.toSorted(compareHealthRecords).filter(record => {
    const isNew = !seen.has(seriesOf(record))
    seen.add(seriesOf(record))
    return isNew
  })
}

function findNearestDueRecord(records: readonly HealthRecord[]): HealthRecord | undefined {
  const dueOf = ({ nextDueDate }: HealthRecord) => parseDateKey(nextDueDate)?.getTime() ?? Number.MAX_SAFE_INTEGER
  return records.filter(({ nextDueDate }) => nextDueDate).toSorted((one, other) => dueOf(one) - dueOf(other))[0]
}

function isCompleted({ reminder, category, totalDoses, doseNumber = 0, notes }: HealthRecord): boolean {
  if (reminder?.status === 'completed') return true
  if (category !== 'vaccine') return false
  return (totalDoses !== undefined && doseNumber >= totalDoses) || /完成|全程/.test(notes)
}

const REMINDERS: Record<string, { tone: string; text: string; icon: string }> = Object.fromEntries(
  [
    ['active', '提醒开启'],
    ['paused', '提醒暂停'],
    ['completed', '提醒完成'],
  ].map(([status, text]) => [status, { tone: status!, text: text!, icon: `health-record-reminder-${status}` }]),
)

export interface RecordCard {
  record: HealthRecord
  reminder?: { tone: string; text: string; icon: string }
  result: { tone: Tone; text: string; icon?: string }
  /** The second line of its foot. */
  detail: { label: string; value: string; accented?: boolean }
}

/** What the cards of these records say. Of the same item for the same pet, the next newer record tells what holds now. */
export function describeRecords(records: readonly HealthRecord[], from: number = now()): RecordCard[] {
  const newer = new Map<string, HealthRecord>()
  const superseding = new Map<HealthRecord, HealthRecord | undefined>()
  for (const record of records.toSorted(compareHealthRecords)) {
    superseding.set(record, newer.get(seriesOf(record)))
    newer.set(seriesOf(record), record)
  }
  return records.map(record => describeRecord(record, superseding.get(record), from))
}

function describeRecord(record: HealthRecord, superseding: HealthRecord | undefined, from: number): RecordCard {
  const reminder = REMINDERS[record.reminder?.status ?? '']
  const done = { tone: 'muted', text: '已完成' } as const
  if (superseding) return { record, reminder, result: done, detail: { label: '后续接种', value: formatDateOnly(superseding.recordDate) } }
  if (record.nextDueDate) {
    const { tone, text } = describeDueStatus(record.nextDueDate, from)
    const icon = tone === 'expired' ? ALERT : CLOCK
    const accented = tone === 'expired' || tone === 'warning'
    return {
      record,
      reminder,
      result: { tone, text, icon: tone === 'normal' ? undefined : icon },
      detail: { label: '下次时间', value: formatDateOnly(record.nextDueDate), accented },
    }
  }
  return { record, reminder, result: isCompleted(record) ? done : { tone: 'muted', text: '无提醒' }, detail: detailOf(record) }
}

function detailOf(record: HealthRecord): RecordCard['detail'] {
  if (record.notes) return { label: '备注', value: record.notes }
  if (record.veterinarian) return { label: '医生', value: record.veterinarian }
  return { label: '提醒', value: isCompleted(record) ? '已完成' : '未设置' }
}

/** Where it was done and by whom; for all pets together only one of both. */
export function metaOf({ hospital, veterinarian, petType }: HealthRecord, single: boolean): string {
  const parts = [hospital, veterinarian && `接诊医生：${veterinarian}`].filter(Boolean)
  return (single ? parts.join(' · ') : parts[0]) || (petType && describePetSpecies(petType))
}

/** What should be done next, when that is within a month. */
export function highlightReminder(records: readonly HealthRecord[], category: HealthCategory, single: boolean, from: number = now()) {
  const record = findNearestDueRecord(getActionableRecords(records))
  if (!record) return undefined
  const status = describeDueStatus(record.nextDueDate, from)
  if (!status.isSoon) return undefined
  const label = HEALTH_RECORD_KIND_LABELS[category]
  const isLate = status.tone === 'expired'
  const date = formatLongDate(record.nextDueDate)
  const isBooster = category === 'vaccine' && (record.nextDoseNumber ?? 0) > 1
  const subject = single ? record.itemName + (isBooster ? '加强针' : '') : `${record.petName}的${record.itemName}`
  return {
    record,
    tone: isLate || single ? ('danger' as const) : ('warning' as const),
    compact: !single,
    title: subject + (isLate ? '已逾期' : '即将到期'),
    desc: single ? `${date} · 建议尽快安排${label}` : `下次${label}时间：${date}`,
    badge: status.text,
    icon: single || isLate ? ALERT : CLOCK,
  }
}

export interface OverviewStat {
  label: string
  value: string
  look?: 'danger' | 'accent'
  fits?: boolean
}

function nextTask(records: readonly HealthRecord[], from: number): OverviewStat {
  const due = findNearestDueRecord(getActionableRecords(records))
  const status = describeDueStatus(due?.nextDueDate ?? '', from)
  return { label: '最近待办', value: status.tone === 'muted' ? '暂无' : status.text, look: status.isUrgent ? 'danger' : undefined }
}

const latestDate = (records: readonly HealthRecord[]) => formatDateOnly(records.toSorted(compareHealthRecords)[0]?.recordDate ?? '')

export function allPetsStats(records: readonly HealthRecord[], from: number = now()): OverviewStat[] {
  if (!records.length) return []
  const active = getActionableRecords(records).filter(({ reminder }) => reminder?.status === 'active').length
  return [
    { label: '最近记录', value: latestDate(records), fits: true },
    nextTask(records, from),
    { label: '已开启提醒', value: `${active} 条`, look: active ? 'accent' : undefined },
  ]
}

export const singlePetStats = (records: readonly HealthRecord[], category: HealthCategory, from: number = now()): OverviewStat[] => [
  { label: `${HEALTH_RECORD_KIND_LABELS[category]}记录`, value: `${records.length} 条` },
  { label: '上次记录', value: latestDate(records), fits: true },
  nextTask(records, from),
]

/** "猫 · 4 岁"; without a birthday how long the pet has been known here. */
export function describePet(
  { type, birthDate, birthDatePrecision }: HealthPet,
  records: readonly HealthRecord[],
  from: number = now(),
): string {
  return [describePetSpecies(type), ageText(birthDate, birthDatePrecision, records, new Date(from))].filter(Boolean).join(' · ')
}

function ageText(birthDate: string | undefined, precision: string | undefined, records: readonly HealthRecord[], today: Date): string {
  const birth = parseDateKey(birthDate)
  if (!birth) {
    const [earliest] = records
      .flatMap(({ recordDate }) => parseDateKey(recordDate) ?? [])
      .toSorted((one, other) => one.getTime() - other.getTime())
    return earliest ? `已登记 ${Math.max(1, today.getFullYear() - earliest.getFullYear())} 年` : ''
  }
  const months = Math.max(0, 12 * (today.getFullYear() - birth.getFullYear()) + today.getMonth() - birth.getMonth())
  if (months >= 12) return `${Math.floor(months / 12)} 岁`
  return months && precision !== 'year' ? `${months} 月龄` : '幼宠'
}
