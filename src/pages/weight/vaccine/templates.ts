import { now } from '@/phone'
import { numberOf } from '@/utils/numbers'
import { fieldsOf } from '@/utils/record'

import { addDays, daysBetween, formatDateKey, normalizeDateString, parseDateKey } from '../days'
import { compareHealthRecords, type HealthCategory, type HealthRecord, type HealthRecordTemplate } from './records'

const DEFAULT_REMINDER_TIME = '09:00'
const INTERVALS = ['nextIntervalDays', 'intervalDays', 'next_interval_days', 'interval_days']

/** What the form holds of the record that is being made. */
export interface HealthEntry {
  category: HealthCategory
  reminderEnabled: boolean
  recordDate: string
  /** Vaccines only. */
  dose?: number
  /** Days as typed, for everything but vaccines. */
  interval: string
  /** A day picked by the user, for vaccines. */
  manualNextDue: string
}

interface NextDue {
  date: Date
  source: 'template' | 'booster' | 'manual' | 'interval'
}

export function normalizeDoseNumber(value: unknown): number | undefined {
  const dose = numberOf(value) ?? 0
  return dose > 0 ? Math.round(dose) || undefined : undefined
}

const plain = (name: string) => name.trim().toLowerCase()
const sameName = (one: string, other: string) => plain(one) === plain(other)

/** The plan that a typed name begins with: people write the brand behind it. */
export const planNamedIn = (itemName: string, templates: readonly HealthRecordTemplate[]) =>
  templates
    .filter(({ name }) => plain(name) && plain(itemName).startsWith(plain(name)))
    .toSorted((one, other) => other.name.length - one.name.length)[0]

/** The records of a plan, newest first; without a plan those that belong to none. */
export function getTemplateRecords(
  records: readonly HealthRecord[],
  category: HealthCategory,
  template?: HealthRecordTemplate,
): HealthRecord[] {
  return records
    .filter(record => record.category === category && record.itemKey === (template?.key ?? ''))
    .toSorted((one, other) => normalizeDateString(other.recordDate).localeCompare(normalizeDateString(one.recordDate)))
}

/** A dose counts as recorded also when it was entered under the same name without the plan. */
export function hasExistingDose(
  records: readonly HealthRecord[],
  { category, dose }: Pick<HealthEntry, 'category' | 'dose'>,
  itemName: string,
  template?: HealthRecordTemplate,
): boolean {
  const isSame = (record: HealthRecord) => {
    if (template && record.itemKey === template.key) return true
    return itemName.trim() ? sameName(record.itemName, itemName) : !record.itemKey
  }
  return records.some(record => record.category === category && normalizeDoseNumber(record.doseNumber) === dose && isSame(record))
}

/** A newer record of the same item says already what comes next, and the backend reminds of that alone. */
export function isOutdated(
  records: readonly HealthRecord[],
  { category, recordDate, dose }: HealthEntry,
  itemName: string,
  template?: HealthRecordTemplate,
): boolean {
  return getTemplateRecords(records, category, template).some(
    record =>
      (template || record.itemName === itemName.trim()) && compareHealthRecords(record, { ...record, recordDate, doseNumber: dose }) < 0,
  )
}

/** How far a pet has come with a plan: the dose that is next, and its day where one is known. */
export function computeTemplateMeta(records: readonly HealthRecord[], template?: HealthRecordTemplate) {
  const [latest] = records
  const dose = latest ? (normalizeDoseNumber(latest.doseNumber) ?? records.length) : 0
  const announced = normalizeDoseNumber(latest?.nextDoseNumber) ?? 0
  const start = latest ? '' : normalizeDateString(template?.recommendedStartDate ?? fieldsOf(template).recommended_start_date)
  return {
    nextDoseNumber: announced > dose ? announced : dose + 1,
    nextDueDate: normalizeDateString(latest?.nextDueDate) || deriveNextDueFromTemplate(template, latest, dose) || start,
  }
}

function deriveNextDueFromTemplate(template: HealthRecordTemplate | undefined, latest: HealthRecord | undefined, dose: number): string {
  const recorded = parseDateKey(normalizeDateString(latest?.recordDate))
  if (!template || !recorded) return ''
  const { schedule = [], booster } = template
  const entry = fieldsOf(schedule.find(one => normalizeDoseNumber(one.dose) === dose))
  const interval = numberOf(INTERVALS.map(name => entry[name]).find(days => days !== undefined)) ?? 0
  if (interval > 0) return formatDateKey(addDays(recorded, interval))
  const again = booster?.intervalDays
  return typeof again === 'number' && again > 0 && dose >= schedule.length ? formatDateKey(addDays(recorded, again)) : ''
}

const isInterval = (days: unknown): days is number => typeof days === 'number' && days > 0

/** When the next dose or visit is due by the plan. */
export function autoNextDue(
  { category, reminderEnabled, recordDate, dose, interval }: HealthEntry,
  template?: HealthRecordTemplate,
): NextDue | undefined {
  const recorded = parseDateKey(recordDate)
  if (!reminderEnabled || !recorded) return undefined
  if (category !== 'vaccine') {
    const typed = numberOf(interval) ?? 0
    const days = typed > 0 ? typed : template?.frequencyDays
    return isInterval(days) ? { date: addDays(recorded, days), source: 'interval' } : undefined
  }
  if (!dose || !template?.schedule) return undefined
  const days = template.schedule.find(entry => Number(entry.dose) === dose)?.nextIntervalDays
  if (isInterval(days)) return { date: addDays(recorded, days), source: 'template' }
  const again = template.booster?.intervalDays
  return isInterval(again) ? { date: addDays(recorded, again), source: 'booster' } : undefined
}

/** What the user picked, else what the plan says. */
export function chosenNextDue(entry: HealthEntry, template?: HealthRecordTemplate): NextDue | undefined {
  const picked = parseDateKey(entry.manualNextDue)
  const recorded = parseDateKey(entry.recordDate)
  const counts = entry.reminderEnabled && entry.category === 'vaccine' && picked && recorded && picked > recorded
  return counts ? { date: picked, source: 'manual' } : autoNextDue(entry, template)
}

/** Whole days until the next one, as the backend wants to know them. */
export function resolveNextIntervalDays(entry: HealthEntry, template?: HealthRecordTemplate): number | undefined {
  if (!entry.reminderEnabled) return undefined
  const recorded = parseDateKey(entry.recordDate)
  const due = chosenNextDue(entry, template)
  const days = entry.category === 'vaccine' ? recorded && due && daysBetween(recorded, due.date) : numberOf(entry.interval)
  return days && days > 0 && Number.isInteger(days) ? days : undefined
}

export function reminderTime(template?: HealthRecordTemplate): string {
  const time = template?.defaultReminder?.time ?? ''
  return /^([01]\d|2[0-3]):[0-5]\d$/.test(time) ? time : DEFAULT_REMINDER_TIME
}

export function reminderAdvanceDays(template?: HealthRecordTemplate): number {
  const days = template?.defaultReminder?.advanceDays
  return typeof days === 'number' && Number.isFinite(days) ? Math.max(0, Math.round(days)) : 0
}

/** From when on the user is reminded; nothing when the day has passed. */
export function reminderPreview(entry: HealthEntry, template?: HealthRecordTemplate, from: number = now()) {
  const due = chosenNextDue(entry, template)?.date
  if (!due || daysBetween(from, due) < 0) return undefined
  const lead = reminderAdvanceDays(template)
  const planned = addDays(due, -lead)
  const startDate = formatDateKey(daysBetween(from, planned) < 0 ? from : planned)
  const dueDate = formatDateKey(due)
  return {
    startDate,
    dueDate,
    text: `${startDate} ${reminderTime(template)}`,
    desc: [lead > 0 && `提前 ${lead} 天提醒`, `目标日期 ${dueDate}`].filter(Boolean).join(' · '),
  }
}
