import { now } from '@/phone'
import { roundTo } from '@/utils/numbers'

export type BirthPrecision = 'year' | 'month' | 'day'

/** A pet as the backend sends it, the user's own or one that its owner shares. */
export interface PetProfile {
  id: number
  name: string
  avatar?: string
  /** The type's name, as in "狗狗"; never a type id. */
  type?: string
  breed?: string
  gender?: string
  /** YYYY-MM-DD; a birthday known only to the year or month is its first day. */
  birth_date?: string
  birth_date_precision?: BirthPrecision
  age?: number
  weight?: number | string
  weight_unit?: string | { symbol?: string; name?: string }
  weight_unit_symbol?: string
  /** The viewer's relation to the pet; absent or empty: the user's own. */
  collaboration_role?: string
}

export const DEFAULT_PET = '/static/images/default-pet.png'
export const petName = ({ name }: Pick<Partial<PetProfile>, 'name'>) => name || '未命名宠物'
/** One pet in a row of tabs. */
export const petTab = (pet: PetProfile) => ({ key: String(pet.id), label: petName(pet), picture: pet.avatar || DEFAULT_PET })

export const isOwner = (pet: PetProfile) => !pet.collaboration_role || pet.collaboration_role === 'owner'
export const isCollaborator = (pet: PetProfile) => pet.collaboration_role === 'collaborator'

const GENDERS: Record<string, PetGender> = {
  弟弟: '弟弟',
  male: '弟弟',
  公: '弟弟',
  男: '弟弟',
  妹妹: '妹妹',
  female: '妹妹',
  母: '妹妹',
  女: '妹妹',
}
type PetGender = '弟弟' | '妹妹' | '未知'

export const formatPetGenderLabel = (gender: string | undefined): PetGender => GENDERS[gender ?? ''] ?? '未知'
export const getGenderBadgeText = (gender: string | undefined) => ({ 弟弟: '公', 妹妹: '母', 未知: '' })[formatPetGenderLabel(gender)]

export function getWeightUnitSymbol({ weight_unit_symbol: symbol, weight_unit: unit }: Partial<PetProfile>): string {
  if (symbol) return symbol
  return (typeof unit === 'string' ? unit : unit?.symbol || unit?.name) || 'kg'
}

/** One decimal from 10 on, two below, without trailing zeros. */
export function formatWeightValue(weight: PetProfile['weight'] | null): string {
  if (weight === undefined || weight === null || weight === '') return ''
  const value = Number(weight)
  if (Number.isNaN(value)) return ''
  return String(roundTo(value, Math.abs(value) >= 10 ? 1 : 2))
}

/** "5.5kg • 2岁" */
export function formatPetMeta(pet: Partial<PetProfile>): string {
  const weight = formatWeightValue(pet.weight)
  return [weight && `${weight}${getWeightUnitSymbol(pet)}`, pet.age && `${pet.age}岁`].filter(Boolean).join(' • ')
}

interface CalendarDate {
  year: number
  month: number
  day: number
}

/** The date that a text begins with, if the calendar has it. */
function parseCalendarDate(text: string | undefined): CalendarDate | null {
  const [, ...parts] = /^(\d{4})-(\d{2})-(\d{2})/.exec(text ?? '') ?? []
  const [year = 0, month = 0, day = 0] = parts.map(Number)
  const date = new Date(year, month - 1, day)
  return parts.length && date.getMonth() === month - 1 && date.getDate() === day ? { year, month, day } : null
}

/** How exactly a stored birthday is known, where the pet doesn't say. */
export function deriveBirthPrecision(birthDate: string | undefined): BirthPrecision | '' {
  const [, month, day] = /^\d{4}-(\d{2})-(\d{2})/.exec(birthDate ?? '') ?? []
  if (!month) return ''
  if (day !== '01') return 'day'
  return month === '01' ? 'year' : 'month'
}

export function formatAgeText(birthDate: string | undefined, age?: number, precision?: BirthPrecision | ''): string {
  const birth = parseCalendarDate(birthDate)
  if (!birth) return age ? `${age}岁` : ''
  const today = new Date(now())
  let years = today.getFullYear() - birth.year
  let months = today.getMonth() + 1 - birth.month
  if (today.getDate() < birth.day) months -= 1
  if (months < 0) {
    years -= 1
    months += 12
  }
  if (precision === 'year') return years > 0 ? `${years}岁` : '未满1岁'
  return [years > 0 && `${years}岁`, months > 0 && `${months}个月`].filter(Boolean).join(' ') || '小于1个月'
}
