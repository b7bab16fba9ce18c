import { momentOf } from '@/utils/dates'

import { petName } from '@/utils/pet/profile'

import { normalizeDateString, parseDateKey } from '../days'
import type { RecordPagination } from '../paging'

export const healthCategoryTabs = [
  { key: 'vaccine', label: '疫苗', icon: 'health-record-vaccine' },
  { key: 'checkup', label: '体检', icon: 'health-record-checkup' },
  { key: 'deworming', label: '驱虫', icon: 'health-record-deworming' },
] as const
export type HealthCategory = (typeof healthCategoryTabs)[number]['key']

export const isHealthCategory = (value: unknown): value is HealthCategory => healthCategoryTabs.some(({ key }) => key === value)

export const HEALTH_RECORD_KIND_LABELS = Object.fromEntries(healthCategoryTabs.map(({ key, label }) => [key, label])) as Record<
  HealthCategory,
  string
>

const SPECIES = [
  { name: '猫', words: ['cat', 'feline', '猫', '喵'] },
  { name: '狗', words: ['dog', 'canine', '犬', '狗'] },
]

/** "猫", "狗", or "宠物" for any other animal. */
export function describePetSpecies(type: string | undefined): string {
  const text = (type ?? '').trim().toLowerCase()
  return SPECIES.find(({ words }) => words.some(word => text.includes(word)))?.name ?? '宠物'
}

/** Only cats and dogs have a vaccine book. */
export const isCatOrDog = (type: string | undefined) => describePetSpecies(type) !== '宠物'

/** A record as the backend sends it; what an older one answers in snake case is read too. */
export interface HealthRecord {
  id: number
  category: HealthCategory
  petId: string
  petName: string
  petType: string
  petAvatar: string
  itemName: string
  itemKey: string
  doseNumber?: number
  totalDoses?: number
  recordDate: string
  nextDueDate: string
  nextDoseNumber?: number
  hospital: string
  veterinarian: string
  notes: string
  reminder?: { status?: string }
  createdAt?: string
}

/** A recommended plan of a category. */
export interface HealthRecordTemplate {
  key: string
  name: string
  description?: string
  /** The first doses of a vaccine, each with the days until the next one. */
  schedule?: { dose?: number | string; nextIntervalDays?: number | string }[]
  booster?: { intervalDays?: number }
  /** Days between repeats of anything else. */
  frequencyDays?: number
  defaultReminder?: { time?: string; advanceDays?: number }
  recommendedStartDate?: string
}

/** A pet of the book, read by `readHealthPet`. */
export interface HealthPet {
  id: string
  name: string
  avatar: string
  type: string
  birthDate: string
  birthDatePrecision: string
}

export interface HealthRecordList {
  pets?: Record<string, unknown>[]
  records?: Record<string, unknown>[]
  pagination?: RecordPagination
}

/** Everything about one pet. */
export interface PetHealthRecords {
  pet?: Record<string, unknown>
  records?: Record<string, unknown>[]
  templates?: Partial<Record<HealthCategory, HealthRecordTemplate[]>>
  overview?: {
    upcomingCount?: number
    nearest?: {
      category?: string
      itemKey?: string
      itemName?: string
      nextDueDate?: string
      nextDoseNumber?: number
      reminderId?: number
      reminderStatus?: string
    }
  }
}

type Raw = Record<string, unknown>

/** The first of these fields that holds something. */
const first = (record: Raw, ...names: string[]) => names.map(name => record[name]).find(Boolean)
const text = (record: Raw, ...names: string[]) => String(first(record, ...names) ?? '')
const number = (record: Raw, ...names: string[]) => Number(first(record, ...names)) || undefined

export const readHealthPet = (pet: Raw): HealthPet => ({
  id: text(pet, 'id'),
  name: petName({ name: text(pet, 'name') }),
  avatar: text(pet, 'avatar'),
  type: text(pet, 'type'),
  birthDate: text(pet, 'birthDate', 'birth_date'),
  birthDatePrecision: text(pet, 'birthDatePrecision', 'birth_date_precision'),
})

export function normalizeRecord(record: Raw, category: HealthCategory, pet?: HealthPet): HealthRecord {
  const own = text(record, 'category').toLowerCase()
  return {
    id: Number(record.id),
    category: isHealthCategory(own) ? own : category,
    petId: text(record, 'petId', 'pet_id') || (pet?.id ?? ''),
    petName: petName({ name: text(record, 'petName', 'pet_name') || pet?.name }),
    petType: text(record, 'petType', 'pet_type') || (pet?.type ?? ''),
    petAvatar: text(record, 'petAvatar', 'pet_avatar') || (pet?.avatar ?? ''),
    itemName: text(record, 'itemName', 'item_name') || '未命名项目',
    itemKey: text(record, 'itemKey', 'item_key'),
    doseNumber: number(record, 'doseNumber', 'dose_number'),
    totalDoses: number(record, 'totalDoses', 'total_doses'),
    recordDate: normalizeDateString(text(record, 'recordDate', 'record_date')),
    nextDueDate: text(record, 'nextDueDate', 'next_due_date'),
    nextDoseNumber: number(record, 'nextDoseNumber', 'next_dose_number'),
    hospital: text(record, 'hospital'),
    veterinarian: text(record, 'veterinarian'),
    notes: text(record, 'notes'),
    reminder: record.reminder as HealthRecord['reminder'],
    createdAt: text(record, 'createdAt', 'created_at'),
  }
}

/** Newest first; of the same day the later dose. */
export function compareHealthRecords(one: HealthRecord, other: HealthRecord): number {
  const dateOf = ({ recordDate }: HealthRecord) => parseDateKey(recordDate)?.getTime() ?? 0
  return (
    dateOf(other) - dateOf(one) ||
    (other.doseNumber ?? 0) - (one.doseNumber ?? 0) ||
    (momentOf(other.createdAt) || 0) - (momentOf(one.createdAt) || 0) ||
    other.id - one.id
  )
}
